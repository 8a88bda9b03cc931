import { leaveByBack } from "../navigation/back";
import { phone } from "./";
import { followSession } from "./last-use";

/** What the phone application needs on every page. Browsers do not load it. */
export function startApplication() {
  phone().onBackButton(leaveByBack);
  followSession();
  // A link that opens a tab of its own would leave for the phone's browser.
  document.addEventListener("click", (event) => {
    const link = (event.target as Element).closest<HTMLAnchorElement>('a[target="_blank"]');
    if (!link || event.defaultPrevented) return;
    event.preventDefault();
    phone().openBrowser(link.href);
  });
}
