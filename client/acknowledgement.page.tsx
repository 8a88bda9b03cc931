import { leaveFor } from "./common/busy";
import { openFirstStep } from "./pages/credentials/shared";
import { Acknowledgement } from "./pages/sign-in/acknowledgement";

openFirstStep(Acknowledgement, { land: () => leaveFor("pages/landing") });
