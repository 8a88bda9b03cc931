import { type ComponentType, useEffect, useState } from "react";
import { activationToken } from "../../common/address";
import { whileBusy } from "../../common/busy";
import { deployment } from "../../common/deployment";
import { text } from "../../common/labels";
import { openPage } from "../../common/page";
import { isMobileDevice } from "../../common/phone";
import { runSettings } from "../../common/settings";
import { ifKeptHere } from "../credentials/shared";
import {
  activateAccount,
  EntryFrame,
  keepPosition,
  LanguageMenu,
  signInFromPortal,
  useLanguages,
} from "../sign-in/shared";

interface Options {
  /** Opens the account of a `verify` link. */
  activates?: boolean;
  /** Signs in whom the HR portal sends, and then runs this. */
  land?(): void | Promise<void>;
  languageMenu?: "open" | "locked";
}

const ActivationStatus = ({ isActive }: { isActive?: boolean }) => (
  <p id="activationStatus" role="status" data-succeeded={isActive} hidden={isActive === undefined}>
    {isActive && text("entry_activated", "Your account has been activated.")}
    {isActive === false && text("entry_activationFailed", "Account activation link is invalid or expired.")}
  </p>
);

// Tokens work once, and React runs an effect twice in development.
let hasStarted = false;

function Page({ screen: Screen, activates, land, languageMenu }: Options & { screen: ComponentType }) {
  const { languageId, languages, loadTexts, changeLanguage } = useLanguages();
  const [isActive, setActive] = useState<boolean>();
  useEffect(() => {
    if (hasStarted) return;
    hasStarted = true;
    if (isMobileDevice()) keepPosition();
    const token = activates && activationToken();
    if (token) void whileBusy(() => activateAccount(token)).then(setActive);
    void loadTexts().then(() => land && signInFromPortal({ languageId, land, isOlder: true }));
  }, [activates, land, languageId, loadTexts]);
  return (
    <EntryFrame>
      <ActivationStatus isActive={isActive} />
      <Screen />
      {languageMenu && (
        <LanguageMenu
          languages={languages}
          languageId={languageId}
          onChoose={languageMenu === "open" ? changeLanguage : undefined}
        />
      )}
    </EntryFrame>
  );
}

/** The start of a sign-up page: it empties the tab, loads the texts and answers the tokens in its address. */
export function openSignUpPage(screen: ComponentType, options: Options) {
  runSettings(deployment);
  openPage(<Page screen={ifKeptHere(screen)} {...options} />);
}
