/*
 * Recovers a password by two security questions. loadOwnQuestions fetches them for an account, and
 * the result, passed on as props, carries the account along with them. RecoveryQuestions sends
 * both answers with that same account; if they are right, the password is shown in a dialog, and
 * the entry page opens after it. A proof of the mailbox that has run out is reported to the
 * caller, which owns the way back.
 */
import { TextInput } from "@mantine/core";
import { useState } from "react";
import { mailboxUnproved } from "../../../../contract/code-step";
import type { Request } from "../../../../contract/subjects";
import { accepted } from "../../../common/request";
import { showDialog } from "../../../common/screen/dialogs";
import { element } from "../../../common/screen/element";
import { outdatePages } from "../../../common/signed-in/across-tabs";
import { text, textUnlessEnglish } from "../../../common/texts/labels";
import classes from "../steps/credentials.module.css";
import { tellChangedAddress } from "../steps/mailbox-step";
import { type Question, questionsOf } from "../steps/questions";
import { openEntryPage, send, sessionLanguage, showResult } from "../steps/requests";
import { asTyped, BackToLogin, fieldMessage, Step, StepButtons } from "../steps/step";
import { noAccount, showRecoveryRefusal } from "./recovery-texts";

/**
 * Waits for the dialog before it opens the entry page; otherwise the page would change while the
 * password is still being copied.
 */
async function passwordDisplay(password: string) {
  const secret = element("code", { className: classes.secret, textContent: password });
  await showDialog({
    id: "forgot-password-modal",
    message: element("p", {}, text("passwordSuccess", "Your password is -"), secret),
    hint: text("credentials_noteItDown", "Copy it now. You will sign in with it and then choose your own."),
    buttons: { close: text("default_close", "Close") },
    persistent: true,
  });
  openEntryPage();
}

type Account = Pick<Request<"restAdminWsUrl", "validateForKBASecurity">, "loginName" | "accountId">;
export type Asked = Account & { questions: [Question, Question] };

/**
 * Undefined covers a missing answer, a refusal and any number of questions other than two. Only a
 * full pair is returned, together with the account it belongs to.
 */
export async function loadOwnQuestions(account: Account): Promise<Asked | undefined> {
  const request = { ...account, languageId: sessionLanguage() };
  const answer = await send("restAdminWsUrl", "getKBAQuestionListByUserName", request);
  if (!answer) return undefined;
  if (!accepted(answer)) return void showRecoveryRefusal(answer);
  const [first, second, ...more] = questionsOf(answer);
  if (first && second && more.length === 0) return { ...account, questions: [first, second] };
  void showResult(text("passwordByEmail", "Get password by Email."));
}

/**
 * A function, so that the text is looked up when it is shown and not when the module loads.
 */
const wayOn = () =>
  text(
    "credentials_wrongAnswersHint",
    "If you no longer know the right ones, an administrator of your organization can email you a link to choose a new password.",
  );

interface Props extends Asked {
  /** The proof of the mailbox has run out, or its tries have. */
  onProofLost(): void;
}

export function RecoveryQuestions({ loginName, accountId, questions, onProofLost }: Props) {
  const [answers, setAnswers] = useState(["", ""]);
  // Position of the first empty answer, or -1 for none.
  const [emptyAt, setEmptyAt] = useState(-1);

  async function getForgotPassword() {
    const [first = "", second = ""] = answers;
    // indexOf finds the first gap: two empty answers give 0, an empty second one gives 1, and two
    // filled ones give -1, which also clears an earlier message.
    setEmptyAt(answers.indexOf(""));
    if (!first || !second) return;
    const answer = await send("restAdminWsUrl", "validateForKBASecurity", {
      selectedKBAQuestionId1: questions[0].id,
      selectedKBAAnswer1: first.trim(),
      selectedKBAQuestionId2: questions[1].id,
      selectedKBAAnswer2: second.trim(),
      loginName,
      accountId,
    });
    if (!answer) return;
    // Both are needed: an accepted answer without them means wrong answers and falls through to
    // the messages below.
    if (answer.result && answer.password) {
      outdatePages();
      return passwordDisplay(answer.password);
    }
    // Handled before the general refusal, which would show its own text and hint for this code.
    if (Number(answer.responseCode) === noAccount) return tellChangedAddress({});
    if (!accepted(answer)) await showRecoveryRefusal(answer);
    else await showResult(text("passwordFailure", "You have entered wrong answers."), "alert", wayOn());
    // Comes after the awaited message, so that the form is not replaced before the person has been
    // told. With other codes the form stays, with the answers as typed.
    if (Number(answer.responseCode) === mailboxUnproved) onProofLost();
  }

  return (
    <Step
      id="UserQuestionList"
      title={textUnlessEnglish("forgotpass_forgotpassword", "FORGOT PASSWORD")}
      titleId="passwordHedingHide"
      onSubmit={getForgotPassword}
    >
      {questions.map(({ id, wording }, i) => (
        <div key={id}>
          <input type="hidden" id={`questionId${i + 1}`} value={id} />
          <TextInput
            id={`txtQuestionAnswer${i + 1}`}
            label={`${text(i === 0 ? "questionlable1" : "questionlable2", `Question ${i + 1}`)}: ${wording}`}
            placeholder={text("txtQuestionAnswerPlaceholder", "Answer")}
            value={answers[i]}
            onChange={({ currentTarget: { value } }) =>
              setAnswers(answers.map((old, at) => (at === i ? value : old)))
            }
            error={fieldMessage(
              `username-error-question${i + 1}`,
              emptyAt === i && text("answerRequiredLable", "Please enter answer"),
            )}
            autoFocus={i === 0}
            autoComplete="off"
            size="md"
            {...asTyped}
          />
        </div>
      ))}
      <StepButtons main={text("lableGetPassword", "Get Password")} />
      <BackToLogin />
    </Step>
  );
}
