/*
 * Hands the sign-up wizard to openFirstStep, which gets the component itself.
 */
import { openFirstStep } from "./pages/credentials/steps/visitor-page";
import { SignUpWizard } from "./pages/sign-up/wizard";

openFirstStep(SignUpWizard);
