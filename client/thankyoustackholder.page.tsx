import { session } from "./common/stores";
import { openFirstStep } from "./pages/credentials/steps/visitor-page";
import { linkMailedTo, Thanks, thanksText } from "./pages/sign-up/thanks";

// Read before the page empties the tab.
const address = session.get(linkMailedTo) ?? undefined;
/** Only English takes its exclamation mark without a blank or a sign of its own. */
const exclamation = () => (document.documentElement.lang.startsWith("en") ? "!" : "");
const ThankYou = () => (
  <Thanks title={thanksText() + exclamation()} awaitsLink address={address} button="signIn" isStakeholder />
);

openFirstStep(ThankYou, { languageMenu: "none" });
