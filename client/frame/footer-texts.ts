/*
 * Fills the footer line with the rights notice and version, then has the support widget started
 * once the page is idle.
 */
import { whenIdle } from "../common/navigation/start-page";
import { element } from "../common/screen/element";
import { text } from "../common/texts/labels";
import { startSupportWidget } from "./support-widget";

/**
 * Serves as a React ref, which is called with null when the element goes.
 */
export function fillFooterLine(line: HTMLElement | null) {
  const rights = text("footer_copyright", "© 2023 Quorvane");
  const version = text("footer_version", "Version 2022.04.01");
  line?.replaceChildren(
    element("span", { id: "spnCopyright", textContent: rights }),
    `® ${text("footer_copyright_rights", "All rights reserved.")} `,
    element("span", { id: "spnVersion", textContent: version }),
  );
  whenIdle(startSupportWidget);
}
