/*
 * Opens the stakeholder sign-up form as a visitor's first step, with `initLandingProcess` for
 * landing.
 */
import { openFirstStep } from "./pages/credentials/steps/visitor-page";
import { initLandingProcess } from "./pages/sign-in/shared";
import { StakeholderForm } from "./pages/sign-up/stakeholder-form";

openFirstStep(StakeholderForm, { land: initLandingProcess });
