import { initLandingProcess } from "./pages/sign-in/shared";
import { openSignUpPage } from "./pages/sign-up/open-page";
import { StakeholderForm } from "./pages/sign-up/stakeholder-form";

openSignUpPage(StakeholderForm, { activates: true, land: initLandingProcess, languageMenu: "open" });
