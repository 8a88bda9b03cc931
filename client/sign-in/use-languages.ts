/*
 * Holds the language of an entry page and the list its menu offers. `loadTexts` fetches the
 * labels, has the page drawn again with them, and then starts loading the list. `changeLanguage`
 * stores a new choice and updates the state once that has succeeded. Failures are shown as
 * messages instead of being thrown to the caller.
 */
import { useCallback, useReducer, useState } from "react";
import { whileBusy } from "../common/busy";
import { getMessageNetwokErrorCommon } from "../common/network";
import { setLanguageTag } from "../common/page";
import { accepted } from "../common/request";
import {
  chooseLanguage,
  chosenLanguage,
  decorateLanguage,
  getLanguageLabel,
  getLanguagesForVoxtrel,
  type Language,
} from "./languages";
import { showLoginResult, showSignInError } from "./login-answer";

/**
 * Tells two failures apart: an answer that was not accepted is shown as it came, while a missing
 * one counts as a network error. Both leave the menu with an empty list.
 */
async function loadLanguageList(): Promise<Language[]> {
  const answer = await getLanguagesForVoxtrel().catch(() => undefined);
  if (answer && accepted(answer)) return answer.languageList.map(decorateLanguage);
  if (answer) void showLoginResult(answer);
  else void showSignInError(getMessageNetwokErrorCommon());
  return [];
}

const tellNetworkError = () => void showSignInError(getMessageNetwokErrorCommon());

/** The language of a page before sign-in, and the menu that changes it. */
export function useLanguages() {
  const [languageId, setLanguageId] = useState(() => chosenLanguage());
  const [languages, setLanguages] = useState<Language[]>([]);
  // The labels live outside React's state, so their arrival draws nothing by itself. Counting up
  // forces a render that reads them.
  const [, redraw] = useReducer((count: number) => count + 1, 0);

  /** Every answer is shown in the person's language, so the texts come first. */
  const loadTexts = useCallback(async () => {
    // Reads the stored choice, not `languageId`, so the callback needs no dependencies and keeps
    // its identity for effects that list it. After a failure the steps below still run.
    await getLanguageLabel(chosenLanguage()).catch(tellNetworkError);
    redraw();
    // Not awaited: whoever waits for the texts need not wait for the menu as well.
    void loadLanguageList().then(setLanguages);
  }, []);

  const changeLanguage = useCallback(async (language: Language) => {
    try {
      await whileBusy(() => chooseLanguage(language));
      // Reached after `chooseLanguage` has succeeded; if it throws, the earlier language stays
      // selected. The id is kept as a string.
      setLanguageId(String(language.languageId));
      setLanguageTag();
    } catch {
      tellNetworkError();
    }
  }, []);
  return { languageId, languages, loadTexts, changeLanguage };
}
