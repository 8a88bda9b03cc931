import { showDialog } from "../../../common/screen/dialogs";
import { text } from "../../../common/texts/labels";
import { openRecovery } from "../forgotten/start";
import { openEntryPage } from "./requests";

/** For somebody who registers, has proved the mailbox, and has an account already. `wayOn` says what else is to be done. */
export async function offerOwnAccount(address: string, wayOn = "") {
  const recover = { recover: text("default_forgotpassword", "Forgot Password?") };
  const choice = await showDialog({
    id: "own-account",
    mark: "alert",
    message: text("editaccount_validationemailid", "Email Id already exists."),
    hint:
      wayOn ||
      text(
        "credentials_signInOrRecover",
        "You have an account with this address. Sign in, or get a new password.",
      ),
    buttons: {
      close: text("default_close", "Close"),
      ...(!wayOn && recover),
      signIn: text("login_loginbutton", "Login"),
    },
  });
  if (choice === "signIn") openEntryPage();
  if (choice === "recover") openRecovery(address);
}
