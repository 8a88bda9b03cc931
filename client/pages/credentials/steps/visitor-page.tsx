import { type ComponentType, useEffect } from "react";
import { deployment } from "../../../common/deployment";
import { text } from "../../../common/labels";
import { openPage } from "../../../common/page";
import { runSettings } from "../../../common/settings";
import { session } from "../../../common/stores";
import { ManagedElsewhere } from "../../../parts/managed-elsewhere";
import { EntryFrame, LanguageMenu, useLanguages } from "../../sign-in/shared";
import { BackToLogin, Step } from "./step";

/** The screen is drawn again when texts arrive, so it comes as a component. */
function WithLanguages({ screen: Screen }: { screen: ComponentType }) {
  const { languageId, languages, loadTexts, changeLanguage } = useLanguages();
  useEffect(() => void loadTexts(), [loadTexts]);
  return (
    <EntryFrame>
      <Screen />
      <LanguageMenu languages={languages} languageId={languageId} onChoose={changeLanguage} />
    </EntryFrame>
  );
}

const AccountsElsewhere = () => (
  <Step title={text("credentials_accounts", "Accounts and passwords")}>
    <ManagedElsewhere />
    <BackToLogin />
  </Step>
);

/** The form for an account or a password, or who keeps them instead. */
export const ifKeptHere = (form: ComponentType) => (deployment.managesElsewhere ? AccountsElsewhere : form);

/** For a page that people may open by a link: it empties the tab, loads the texts and offers the languages. */
export function openFirstStep(screen: ComponentType, prepare?: () => void) {
  runSettings(deployment);
  prepare?.();
  openPage(<WithLanguages screen={screen} />);
}

/** For a page that lives on what the one before left in the tab. */
export function openLaterStep(Screen: ComponentType) {
  if (!session.get("restAdminWsUrl")) return openFirstStep(Screen);
  openPage(
    <EntryFrame>
      <Screen />
    </EntryFrame>,
  );
}
