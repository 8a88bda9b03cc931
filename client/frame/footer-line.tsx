import { text } from "../common/labels";

/** The rights notice and the version, on pages before and after sign-in. */
export function FooterLine() {
  return (
    <p className="footer-line">
      <span id="spnCopyright">{text("footer_copyright", "2023 Quorvane")}</span>®{" "}
      {text("footer_copyright_rights", "All rights reserved.")}{" "}
      <span id="spnVersion">{text("footer_version", "Version 2022.04.01")}</span>
    </p>
  );
}
