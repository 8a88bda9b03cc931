import type { Envelope } from "../../../../contract/endpoint";
import { reasonOf } from "../../../common/request";
import { showDialog } from "../../../common/screen/dialogs";
import { text } from "../../../common/texts/labels";
import { openRecovery } from "../forgotten/start";
import { openEntryPage } from "./requests";

/** A refusal for somebody who registers, has proved the mailbox, and finds an account there. */
export type AccountFound = Envelope & { mayRecover?: boolean };

/** Tells the way on. A new password is offered for the own account alone, never for a relative's. */
export async function offerOwnAccount(address: string, refusal: AccountFound) {
  const hasPassword = refusal.messageKey !== "credentials_othersInvitation";
  const choice = await showDialog({
    id: "own-account",
    mark: "alert",
    message: text("editaccount_validationemailid", "Email Id already exists."),
    hint: reasonOf(refusal),
    buttons: {
      close: text("default_close", "Close"),
      ...(refusal.mayRecover && { recover: text("default_forgotpassword", "Forgot Password?") }),
      ...(hasPassword && { signIn: text("login_loginbutton", "Login") }),
    },
  });
  if (choice === "signIn") openEntryPage();
  if (choice === "recover") openRecovery(address);
}
