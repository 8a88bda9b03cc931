/*
 * Connects the language functions to React, so that a page redraws once new texts have arrived.
 */
import { useCallback, useReducer, useState } from "react";
import * as choice from "./language-choice";
import { chosenLanguage, type Language } from "./languages";

/** The language of a page before sign-in, and the menu that changes it. */
export function useLanguages() {
  const [languages, setLanguages] = useState<Language[]>([]);
  // The texts are not React state; raising this count is what makes the component read them again.
  const [, redraw] = useReducer((count: number) => count + 1, 0);

  const loadTexts = useCallback(async () => {
    await choice.loadTexts();
    redraw();
    // Not awaited, so loadTexts ends without waiting for the menu's list.
    void choice.loadLanguageList().then(setLanguages);
  }, []);

  const changeLanguage = useCallback(async (language: Language) => {
    await choice.changeLanguage(language);
    redraw();
  }, []);
  return { languageId: chosenLanguage(), languages, loadTexts, changeLanguage };
}
