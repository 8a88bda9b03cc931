import { type ComponentType, useState } from "react";
import { deployment } from "../../../common/deployment";
import { activationToken } from "../../../common/navigation/address";
import { whileBusy } from "../../../common/screen/busy";
import { openPage } from "../../../common/screen/page";
import { runSettings } from "../../../common/settings";
import { session } from "../../../common/stores";
import { text } from "../../../common/texts/labels";
import { ManagedElsewhere } from "../../../parts/managed-elsewhere";
import {
  type Activation,
  activateAccount,
  EntryFrame,
  signInFromPortal,
  VisitorFrame,
} from "../../sign-in/shared";
import { BackToLogin, Step } from "./step";

const AccountsElsewhere = () => (
  <Step title={text("credentials_accounts", "Accounts and passwords")}>
    <ManagedElsewhere />
    <BackToLogin />
  </Step>
);

/** The form for an account or a password, or who manages them instead. */
export const ifManagedHere = (form: ComponentType) =>
  deployment.managesElsewhere ? AccountsElsewhere : form;

interface Options {
  /** Fills the tab's store, which is empty by then. */
  prepare?(): void;
  /** Runs the landing process here for whom the HR portal sends. Without it, the landing page opens. */
  land?(): void | Promise<void>;
  languageMenu?: "open" | "locked" | "none";
}

function VisitorPage({ screen: Screen, land, languageMenu }: Options & { screen: ComponentType }) {
  const [activation, setActivation] = useState<Activation>();
  function onTexts() {
    const token = activationToken();
    // A mailed link opens an account.
    if (token) void whileBusy(() => activateAccount(token)).then(setActivation);
    void signInFromPortal(land);
  }
  return (
    <VisitorFrame languageMenu={languageMenu} onTexts={onTexts}>
      {() => (
        <>
          {activation && (
            <p id="activationStatus" role="status" data-succeeded={activation.isDone}>
              {activation.says()}
            </p>
          )}
          <Screen />
        </>
      )}
    </VisitorFrame>
  );
}

function openVisitorPage(screen: ComponentType, { prepare, ...options }: Options = {}) {
  runSettings(deployment);
  prepare?.();
  openPage(<VisitorPage screen={screen} {...options} />);
}

/**
 * For a form that people may open by a link: it empties the tab, loads the texts and answers the tokens in its address.
 * Where accounts are managed elsewhere, it says so instead.
 */
export const openFirstStep = (form: ComponentType, options?: Options) =>
  openVisitorPage(ifManagedHere(form), options);

/** For a page that lives on what the one before left in the tab. */
export function openLaterStep(Screen: ComponentType) {
  if (!session.get("restAdminWsUrl")) return openVisitorPage(Screen);
  openPage(
    <EntryFrame>
      <Screen />
    </EntryFrame>,
  );
}
