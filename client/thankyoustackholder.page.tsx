import { session } from "./common/stores";
import { openFirstStep } from "./pages/credentials/steps/visitor-page";
import { linkMailedTo, Thanks, thanksText } from "./pages/sign-up/thanks";

// Read before the page empties the tab.
const address = session.get(linkMailedTo) ?? undefined;
const ThankYou = () => <Thanks title={`${thanksText()}!`} awaitsLink address={address} button="signIn" />;

openFirstStep(ThankYou, { languageMenu: "none" });
