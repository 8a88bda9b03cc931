import { leaveFor } from "./common/screen/busy";
import { openFirstStep } from "./pages/credentials/steps/visitor-page";
import { Acknowledgement } from "./pages/sign-in/acknowledgement";

openFirstStep(Acknowledgement, { land: () => leaveFor("pages/landing") });
