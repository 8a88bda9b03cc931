/*
 * Lets a person choose the first password of an account that already exists. The account comes
 * either from another page or from a mailed link, whose value is first sent to openInvitation:
 * code 100 leads to the password form, other answers to a page with the reason and the ways on.
 * When the form is saved, the link is sent once more if there is one, then the password, and then
 * a sign-in is tried. The result of that chain tells the form whether to clear itself, stay as it
 * is or ask for a new mailbox code.
 */
import { Button } from "@mantine/core";
import { mailboxUnproved } from "../../../../contract/code-step";
import { topPage } from "../../../common/navigation/top-page";
import { accepted, reasonOf } from "../../../common/request";
import { useService } from "../../../common/request/use-service";
import { text } from "../../../common/texts/labels";
import { Loaded } from "../../../parts/loaded";
import { prepareRecovery, recoveryLabel, signInAtOnce } from "../../sign-in/shared";
import { inviteRefusal } from "../invite-code/status";
import type { AccountFound } from "../steps/existing-account";
import { tellChangedAddress } from "../steps/mailbox-step";
import type { PasswordForm } from "../steps/password-fields";
import { passwordChanged } from "../steps/password-texts";
import { openEntryPage, openEntryPageAfter, send, sessionLanguage, showResult } from "../steps/requests";
import { Step, StepButtons } from "../steps/step";
import { type Answers, FirstPassword } from "./first-password";
import type { Added } from "./hand-over";

/**
 * Can come at two moments: on opening the link, where it picks the title, and on saving the
 * password, where it ends the try.
 */
const linkOver = 205;

/**
 * Turns the server's answer into what `open` of NewAccount promises: true makes the form reset,
 * false leaves it as typed, and "unproved" starts the mailbox code.
 */
async function choosePassword(
  added: Added,
  form: PasswordForm,
  more: { questionAnswerList?: Answers; invitation?: string },
) {
  const { accountId, clientId, loginName } = added;
  const { newPassword, confirmPassword } = form.values;
  // The request names the account by accountId; loginName and clientId serve the sign-in further
  // down.
  const request = { accountId, newPassword, confirmPassword, ...more };
  const answer = await send("restAdminWsUrl", "chooseFirstPassword", {
    ...request,
    languageId: sessionLanguage(),
  });
  if (!answer || form.isRefused(answer)) return false;
  const isUnproved = Number(answer.responseCode) === mailboxUnproved;
  // Tested ahead of the general refusal, so that this code ends in tellChangedAddress and not in
  // the server's own message.
  if (Number(answer.responseCode) === linkOver) {
    tellChangedAddress(more);
    return true;
  }
  // mailboxUnproved is let through although it is no success: returning here would skip the
  // sign-in that follows.
  if (!accepted(answer) && !isUnproved) {
    void showResult(answer.responseMessage);
    return false;
  }
  // The proof is also spent where the answer to an earlier try was lost: then this password opens the account.
  if (await signInAtOnce({ loginName, password: newPassword.trim(), clientId })) return true;
  // Reached only where the sign-in has failed too, so a new code is really needed.
  if (isUnproved) return "unproved";
  // The password is set, but the sign-in did not work. The message is not awaited, so the delay
  // before the entry page starts at once.
  void showResult(passwordChanged(), "done");
  openEntryPageAfter(2000);
  return true;
}

interface Props {
  added: Added;
  /** The mailed link that has led here. It proves the mailbox, also anew. */
  invitation?: string;
}

export function AddedAccount({ added, invitation }: Props) {
  const account = {
    loginName: added.loginName,
    asksQuestions: added.isPassResetQue === "Y",
    mailbox: { name: added.emailId, invitation },
    async open(form: PasswordForm, questionAnswerList?: Answers) {
      // Comes before the password on each try, because the proof may have run out while the form
      // stood open. Its answer is not read: the password request decides the outcome.
      if (invitation) await send("restAdminWsUrl", "openInvitation", { invitation });
      return choosePassword(added, form, { questionAnswerList, invitation });
    },
  };
  return (
    <FirstPassword
      account={account}
      title={text("people_welcome", "Your account at {client}", { client: added.clientName })}
      owner={added.userName}
      note={
        added.mayStartAnew && (
          <>
            {text(
              "credentials_earlierReports",
              "If you choose a new password here, earlier reports of this account can no longer be opened. If you still know the old one, log in with it instead.",
            )}{" "}
            <a href={topPage("index")}>{text("login_loginbutton", "Login")}</a>
          </>
        )
      }
    />
  );
}

/** An account in use under this address, and the states of an invite code. */
const refusals = [linkOver, 200, 1, 2, -1];

/**
 * Two separate tests shape this page. The response code decides the title and the wording of the
 * sign-up button, the message key decides the hint. With code 205 and another key, for example,
 * the title says that the link is over, while the paragraph comes from reasonOf and the recovery
 * button needs mayRecover.
 */
function Refused({ refusal }: { refusal: AccountFound & { signUpPage?: string } }) {
  const isOver = Number(refusal.responseCode) === linkOver;
  const isInvitation = refusal.messageKey === "credentials_linkOver";
  // A text for an invite code becomes the title unless the code is linkOver, and it replaces the
  // paragraph in either case.
  const invite = inviteRefusal(refusal);
  const over = text("credentials_linkOver", "This link has been used, or is too old.");
  const taken = text("editaccount_validationemailid", "Email Id already exists.");
  const hint = text(
    "credentials_linkOverHint",
    "Have you chosen a password already? Then sign in with it. If not, get a new one here.",
  );
  const { signUpPage } = refusal;
  return (
    <Step title={isOver ? over : (invite ?? taken)}>
      {!invite && <p>{isInvitation ? hint : reasonOf(refusal)}</p>}
      <StepButtons main={text("login_loginbutton", "Login")} onClick={openEntryPage} type="button">
        {(isInvitation || refusal.mayRecover) && (
          <Button
            variant="default"
            size="md"
            component="a"
            href="forgot_password"
            onClick={() => prepareRecovery(refusal.provedAddress)}
          >
            {recoveryLabel(refusal)}
          </Button>
        )}
        {signUpPage && (
          <Button variant="default" size="md" component="a" href={topPage(signUpPage)}>
            {isOver
              ? text("credentials_openForm", "Open the form")
              : text("credentials_otherAddress", "Use another address")}
          </Button>
        )}
      </StepButtons>
    </Step>
  );
}

/** What a mailed link opens. */
export function Invitation({ invitation }: { invitation: string }) {
  const query = useService(
    "restAdminWsUrl",
    "openInvitation",
    { invitation },
    { anonymous: true, empty: refusals },
  );
  return (
    <Loaded query={query}>
      {(answer) =>
        Number(answer.responseCode) === 100 ? (
          <AddedAccount added={answer as Added} invitation={invitation} />
        ) : (
          <Refused refusal={answer} />
        )
      }
    </Loaded>
  );
}
