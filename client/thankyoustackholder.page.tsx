import { openFirstStep } from "./pages/credentials/steps/visitor-page";
import { Thanks, thanksText } from "./pages/sign-up/thanks";

const ThankYou = () => <Thanks title={`${thanksText()}!`} awaitsLink button="signIn" />;

openFirstStep(ThankYou, { languageMenu: "none" });
