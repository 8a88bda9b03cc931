import { Button } from "@mantine/core";
import { useEffect } from "react";
import { mailboxUnproved } from "../../../../contract/code-step";
import { accepted } from "../../../common/request";
import { useService } from "../../../common/request/use-service";
import { text } from "../../../common/texts/labels";
import { Loaded } from "../../../parts/loaded";
import { signInAtOnce } from "../../sign-in/shared";
import { openRecovery } from "../forgotten/start";
import type { Passwords } from "../steps/password-checks";
import { passwordChanged } from "../steps/password-texts";
import { openEntryPage, openEntryPageAfter, send, sessionLanguage, showResult } from "../steps/requests";
import { Step, StepButtons } from "../steps/step";
import { type Answers, FirstPassword } from "./first-password";
import type { Added } from "./hand-over";

async function choosePassword(added: Added, passwords: Passwords, questionAnswerList?: Answers) {
  const { accountId, clientId, loginName } = added;
  const { newPassword, confirmPassword } = passwords;
  const request = { accountId, newPassword, confirmPassword, questionAnswerList };
  const answer = await send("restAdminWsUrl", "chooseFirstPassword", {
    ...request,
    languageId: sessionLanguage(),
  });
  if (!answer) return false;
  const isUnproved = Number(answer.responseCode) === mailboxUnproved;
  if (!accepted(answer) && !isUnproved) {
    void showResult(answer.responseMessage);
    return false;
  }
  // The proof is also spent where the answer to an earlier try was lost: then this password opens the account.
  if (await signInAtOnce({ loginName, password: newPassword.trim(), clientId })) return true;
  if (isUnproved) return "unproved";
  void showResult(passwordChanged(), "done");
  openEntryPageAfter(2000);
  return true;
}

interface Props {
  added: Added;
  /** Proves the mailbox anew, where a link can. */
  prove?(): Promise<unknown>;
}

export function AddedAccount({ added, prove }: Props) {
  const account = {
    loginName: added.loginName,
    asksQuestions: added.isPassResetQue === "Y",
    mailbox: { name: added.emailId },
    async open(passwords: Passwords, answers?: Answers) {
      await prove?.();
      return choosePassword(added, passwords, answers);
    },
  };
  return (
    <FirstPassword
      account={account}
      title={text("credentials_addedYou", "{client} has added you", { client: added.clientName })}
      note={
        added.mayStartAnew
          ? text(
              "credentials_earlierReports",
              "Reports made earlier with this account stay closed, unless you have confirmed this email address before.",
            )
          : undefined
      }
    />
  );
}

const LinkOver = () => (
  <Step title={text("credentials_linkOver", "This link has been used, or is too old.")}>
    <p>
      {text(
        "credentials_linkOverHint",
        "Have you chosen a password already? Then sign in with it. If not, get a new one here.",
      )}
    </p>
    <StepButtons main={text("login_loginbutton", "Login")} onClick={openEntryPage} type="button">
      <Button variant="default" size="md" component="a" href="forgot_password">
        {text("default_forgotpassword", "Forgot Password?")}
      </Button>
    </StepButtons>
  </Step>
);

/** An account in use asks its security questions first. */
function ToQuestions({ loginName, accountId }: Added) {
  useEffect(() => {
    // The way back must not lead here again.
    openRecovery({ name: loginName, accountId }, "replace");
  }, [loginName, accountId]);
  return null;
}

const [questionsAsked, linkOver] = [101, 205];

/** What a mailed link opens. */
export function Invitation({ invitation }: { invitation: string }) {
  const query = useService(
    "restAdminWsUrl",
    "openInvitation",
    { invitation },
    { anonymous: true, empty: [questionsAsked, linkOver] },
  );
  return (
    <Loaded query={query}>
      {(answer) => {
        const code = Number(answer.responseCode);
        if (code === linkOver) return <LinkOver />;
        if (code === questionsAsked) return <ToQuestions {...(answer as Added)} />;
        const prove = () => send("restAdminWsUrl", "openInvitation", { invitation });
        return <AddedAccount added={answer as Added} prove={prove} />;
      }}
    </Loaded>
  );
}
