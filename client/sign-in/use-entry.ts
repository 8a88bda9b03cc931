import { useCallback, useEffect, useState } from "react";
import { whileBusy } from "../common/busy";
import { getMessageNetwokErrorCommon } from "../common/network";
import { setLanguageTag } from "../common/page";
import { isMobileDevice, phone } from "../common/phone";
import { accepted, makeAPICall } from "../common/request";
import { serviceAddress } from "../common/settings";
import { session } from "../common/stores";
import { activationToken } from "./address";
import { finishSignIn, signInAs } from "./identity-sign-in";
import {
  chooseLanguage,
  chosenLanguage,
  decorateLanguage,
  getLanguageLabel,
  getLanguagesForVoxtrel,
  type Language,
} from "./languages";
import { showLoginResult, showSignInError } from "./login-answer";

interface Activation {
  isActive: boolean;
  message: string;
}

async function activateAccount(token: string): Promise<Activation | undefined> {
  const address = serviceAddress("registrationWsUrl", "activateAccount");
  const answer = await makeAPICall<{ responseCode?: unknown }>(address, token).catch(() => undefined);
  if (!answer) return undefined;
  // The number, not the text "100": so the activation has always answered.
  if (answer.responseCode === 100) return { isActive: true, message: "Your account has been activated." };
  return { isActive: false, message: "Account activation link is invalid or expired." };
}

function keepPosition() {
  const keep = (latitude: number | string, longitude: number | string) => {
    session.set("latitude", latitude);
    session.set("longitude", longitude);
  };
  keep("0.00", "0.00");
  phone()
    .position()
    .then(({ latitude, longitude }) => keep(latitude, longitude), console.log);
}

async function loadLanguageList(): Promise<Language[]> {
  const answer = await getLanguagesForVoxtrel().catch(() => undefined);
  if (answer && accepted(answer)) return answer.languageList.map(decorateLanguage);
  if (answer) void showLoginResult(answer);
  else void showSignInError(getMessageNetwokErrorCommon());
  return [];
}

/** Once a page load, also where React mounts a screen twice to test it. */
let hasStarted = false;

/** What the entry page does by itself: texts, languages, and what its address asks for. */
export function useEntry() {
  const [languageId, setLanguageId] = useState(chosenLanguage);
  const [languages, setLanguages] = useState<Language[]>([]);
  const [activation, setActivation] = useState<Activation>();

  useEffect(() => {
    if (hasStarted) return;
    hasStarted = true;
    void (async () => {
      if (isMobileDevice()) keepPosition();
      const token = activationToken();
      if (token) void whileBusy(() => activateAccount(token)).then(setActivation);
      // Every answer is shown in the person's language, so the texts come first.
      await getLanguageLabel(languageId).catch(() => void showSignInError(getMessageNetwokErrorCommon()));
      void loadLanguageList().then(setLanguages);
      await finishSignIn(location.search, languageId);
    })();
  }, [languageId]);

  const changeLanguage = useCallback(async (language: Language) => {
    try {
      await whileBusy(() => chooseLanguage(language));
      setLanguageId(String(language.languageId));
      setLanguageTag();
    } catch {
      void showSignInError(getMessageNetwokErrorCommon());
    }
  }, []);

  const signIn = (name: string) => signInAs(name, () => languageId);
  return { languageId, languages, activation, signIn, changeLanguage };
}
