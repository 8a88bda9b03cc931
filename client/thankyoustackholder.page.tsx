import { leaveFor } from "./common/busy";
import { openSignUpPage } from "./pages/sign-up/open-page";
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

openSignUpPage(ThankYou, { land: () => leaveFor("pages/landing") });
