import { ifKeptHere, openFirstStep } from "./pages/credentials/shared";
import { SignUpWizard } from "./pages/sign-up/wizard";

openFirstStep(ifKeptHere(SignUpWizard));
