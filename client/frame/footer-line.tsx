import { useEffect } from "react";
import { text } from "../common/labels";
import { whenIdle } from "../common/page";
import { startSupportWidget } from "./support-widget";

/** The rights notice and the version, on pages before and after sign-in. The support desk's button comes with them. */
export function FooterLine() {
  useEffect(() => whenIdle(startSupportWidget), []);
  return (
    <p className="footer-line">
      <span id="spnCopyright">{text("footer_copyright", "© 2023 Quorvane")}</span>®{" "}
      {text("footer_copyright_rights", "All rights reserved.")}{" "}
      <span id="spnVersion">{text("footer_version", "Version 2022.04.01")}</span>
    </p>
  );
}
