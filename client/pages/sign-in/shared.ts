export { startEarlierEdition } from "./earlier-start";
export { EntryFrame } from "./entry-frame";
export { initLandingProcess } from "./landing";
export { LanguageMenu } from "./language-menu";
export { type LoginAnswer, resumeSignIn } from "./login-answer";
export { useLanguages } from "./use-languages";
