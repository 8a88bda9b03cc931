/*
 * Loads the texts and the list of languages and switches between languages, turning failures into
 * messages so that callers need no error handling of their own.
 */
import { setLanguageTag } from "../../../common/navigation/start-page";
import { getMessageNetwokErrorCommon } from "../../../common/phone/network";
import { accepted } from "../../../common/request";
import { whileBusy } from "../../../common/screen/busy";
import { showLoginResult, showSignInError } from "../login-answer";
import {
  chooseLanguage,
  chosenLanguage,
  decorateLanguage,
  getLanguageLabel,
  getLanguagesForVoxtrel,
  type Language,
} from "./languages";

const showNetworkError = () => void showSignInError(getMessageNetwokErrorCommon());

/**
 * The network handler settles the promise, so what a caller chains with then() runs after a
 * failure too.
 */
export const loadTexts = () => getLanguageLabel(chosenLanguage()).then(setLanguageTag, showNetworkError);

export async function loadLanguageList(): Promise<Language[]> {
  // A lost exchange becomes undefined, which keeps it apart from a refused answer: the refusal has
  // its own result to show, the loss gets the network message.
  const answer = await getLanguagesForVoxtrel().catch(() => undefined);
  if (answer && accepted(answer)) return answer.languageList.map(decorateLanguage);
  if (answer) void showLoginResult(answer);
  else showNetworkError();
  return [];
}

/** Loads the texts of another language and stores the choice; after a failure the former one stays. */
export async function changeLanguage(language: Language) {
  try {
    await whileBusy(() => chooseLanguage(language));
    // Reached only when the choice has gone through; a rejection skips it, so the tag stays with
    // the former language.
    setLanguageTag();
  } catch {
    showNetworkError();
  }
}
