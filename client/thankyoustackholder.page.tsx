import { openFirstStep } from "./pages/credentials/steps/visitor-page";
import { Sentence } from "./pages/sign-up/sentence";
import { Thanks, thanksText } from "./pages/sign-up/thanks";

function ThankYou() {
  const title = (
    <>
      <Sentence of={thanksText()} parts={{ name: "Quorvane" }} />!
    </>
  );
  return <Thanks title={title} awaitsLink button="signIn" />;
}

openFirstStep(ThankYou, { languageMenu: "none" });
