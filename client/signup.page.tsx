import { initLandingProcess } from "./pages/sign-in/shared";
import { openSignUpPage } from "./pages/sign-up/open-page";
import { SimpleForm } from "./pages/sign-up/simple-form";

openSignUpPage(SimpleForm, { activates: true, land: initLandingProcess, languageMenu: "locked" });
