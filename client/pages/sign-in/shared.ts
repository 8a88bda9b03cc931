export { activateAccount } from "./activation";
export { startEarlierEdition } from "./earlier-start";
export { EntryFrame } from "./entry-frame";
export { initLandingProcess } from "./landing";
export { LanguageMenu } from "./language-menu";
export { type LoginAnswer, resumeSignIn } from "./login-answer";
export { signInFromPortal } from "./portal-sign-in";
export { keepPosition } from "./position";
export { useLanguages } from "./use-languages";
