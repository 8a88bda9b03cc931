import { showDialog } from "../../../common/screen/dialogs";
import { text } from "../../../common/texts/labels";
import { openRecovery } from "../forgotten/start";
import { openEntryPage } from "./requests";

/** For somebody who registers, has proved the mailbox, and has an account already. */
export async function offerOwnAccount(address: string, isStakeholder = false) {
  const choice = await showDialog({
    id: "own-account",
    mark: "alert",
    message: text("editaccount_validationemailid", "Email Id already exists."),
    hint: isStakeholder
      ? text(
          "credentials_stakeholderAccount",
          "You have an account as a stakeholder with this address. An administrator can add you as an employee. You then keep the same account.",
        )
      : text(
          "credentials_signInOrRecover",
          "You have an account with this address. Sign in, or get a new password.",
        ),
    buttons: {
      close: text("default_close", "Close"),
      recover: text("default_forgotpassword", "Forgot Password?"),
      signIn: text("login_loginbutton", "Login"),
    },
  });
  if (choice === "signIn") openEntryPage();
  if (choice === "recover") openRecovery(address);
}
