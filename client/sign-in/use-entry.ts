import { useEffect, useState } from "react";
import { whileBusy } from "../common/busy";
import { isMobileDevice } from "../common/phone";
import { makeAPICall } from "../common/request";
import { serviceAddress } from "../common/settings";
import { activationToken } from "./address";
import { finishSignIn, signInAs } from "./identity-sign-in";
import { initLandingProcess } from "./landing";
import { signInFromPortal } from "./portal-sign-in";
import { keepPosition } from "./position";
import { useLanguages } from "./use-languages";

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

/** Once a page load, also where React mounts a screen twice to test it. */
let hasStarted = false;

/** What the entry page does by itself: texts, languages, and what its address asks for. */
export function useEntry() {
  const { languageId, languages, loadTexts, changeLanguage } = useLanguages();
  const [activation, setActivation] = useState<Activation>();

  useEffect(() => {
    if (hasStarted) return;
    hasStarted = true;
    void (async () => {
      if (isMobileDevice()) keepPosition();
      const token = activationToken();
      if (token) void whileBusy(() => activateAccount(token)).then(setActivation);
      await loadTexts();
      await finishSignIn(location.search, languageId);
      await signInFromPortal({ languageId, land: initLandingProcess });
    })();
  }, [languageId, loadTexts]);

  const signIn = (name: string) => signInAs(name, () => languageId);
  return { languageId, languages, activation, signIn, changeLanguage };
}
