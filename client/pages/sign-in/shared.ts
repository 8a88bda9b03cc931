export { signInFromPortal } from "./from-elsewhere/portal-sign-in";
export { initLandingProcess } from "./landing/landing-process";
export { type LoginAnswer, routeLoginAnswer } from "./login-answer";
export { askOrganisation } from "./password-page/organisation-choice";
export { signInAtOnce } from "./password-page/password-sign-in";
export { type Activation, activateAccount } from "./visitor-frame/activation";
export { EntryFrame } from "./visitor-frame/entry-frame";
export { chosenLanguage, suggestLanguage } from "./visitor-frame/languages";
export { VisitorFrame } from "./visitor-frame/visitor-frame";
