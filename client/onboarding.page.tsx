import { openSignUpPage } from "./pages/sign-up/open-page";
import { SignUpWizard } from "./pages/sign-up/wizard";

openSignUpPage(SignUpWizard, { activates: true, languageMenu: "open" });
