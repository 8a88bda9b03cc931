/*
 * Opens the simple sign-up form as a visitor's first step, with the language menu locked.
 */
import { openFirstStep } from "./pages/credentials/steps/visitor-page";
import { initLandingProcess } from "./pages/sign-in/shared";
import { SimpleForm } from "./pages/sign-up/simple-form";

openFirstStep(SimpleForm, { land: initLandingProcess, languageMenu: "locked" });
