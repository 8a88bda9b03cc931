import type { Envelope } from "../../../../contract/endpoint";
import { topPage } from "../../../common/navigation/top-page";
import { reasonOf } from "../../../common/request";
import { leaveFor } from "../../../common/screen/busy";
import { showDialog } from "../../../common/screen/dialogs";
import { text } from "../../../common/texts/labels";
import { prepareRecovery, recoveryLabel } from "../../sign-in/shared";
import { openEntryPage } from "./requests";

/** A refusal for somebody who registers, has proved the mailbox, and finds an account there. */
export type AccountFound = Envelope & { mayRecover?: boolean; provedAddress?: string };

/** Tells the way on. The last button is the main one: nobody is led into a relative's account. */
export async function offerOwnAccount(address: string, refusal: AccountFound) {
  const isInvitation = refusal.messageKey === "credentials_othersInvitation";
  const isOthers = isInvitation || refusal.messageKey === "credentials_othersAccount";
  const login = { signIn: text("login_loginbutton", "Login") };
  const recover = { recover: recoveryLabel(refusal) };
  const choice = await showDialog({
    id: "own-account",
    mark: "alert",
    message: text("editaccount_validationemailid", "Email Id already exists."),
    hint: reasonOf(refusal),
    buttons: isOthers
      ? {
          ...(isInvitation ? recover : login),
          close: text("credentials_otherAddress", "Use another address"),
        }
      : { close: text("default_close", "Close"), ...(refusal.mayRecover && recover), ...login },
  });
  if (choice === "signIn") openEntryPage();
  if (choice === "recover") {
    prepareRecovery(address);
    leaveFor(topPage("pages/forgot_password"));
  }
}
