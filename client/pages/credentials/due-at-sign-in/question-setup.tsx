/*
 * Collects the security questions and answers of a signed-in person, saves them and resumes the
 * sign-in. Saving goes through a check, a confirmation, a lookup of the user and the request, in
 * that order. On code 100 the sign-in answer kept in the session is marked as having its questions
 * submitted and is routed onwards; another code shows a message.
 */
import type { MouseEvent } from "react";
import { topPage } from "../../../common/navigation/top-page";
import { leaveFor } from "../../../common/screen/busy";
import { confirm, confirmation, showLostSession } from "../../../common/screen/dialogs";
import { logout } from "../../../common/signed-in/sign-out";
import { signedInUser } from "../../../common/signed-in/user";
import { session } from "../../../common/stores";
import { text } from "../../../common/texts/labels";
import { type LoginAnswer, routeLoginAnswer } from "../../sign-in/shared";
import classes from "../steps/credentials.module.css";
import { changeRefusal } from "../steps/password-texts";
import { openEntryPage, send, sessionLanguage, showMessage } from "../steps/requests";
import { SecurityQuestions, useSecurityQuestions } from "../steps/security-questions";
import { Step, StepButtons } from "../steps/step";

function goTonextPage() {
  const answer = session.read<LoginAnswer>("LOGINRESULTOBJ");
  // Without a stored sign-in answer there is nothing to route, so the person goes to the landing
  // page directly.
  if (!answer?.user) return leaveFor("landing");
  // Only the copy given to the routing carries the new flag; LOGINRESULTOBJ in the session is not
  // written back.
  const user = { ...answer.user, isPassResetQueSubmitted: "Y" as const };
  return routeLoginAnswer({ ...answer, user }, { forcesPasswordChange: true, opensSurvey: true });
}

const isConfirmed = () =>
  confirm({
    ...confirmation(
      text("confirm_savequeans", "Are you sure you want to save this answers for the given questions?"),
    ),
    persistent: true,
  });

/** Ends the session, too. */
function signOut(event: MouseEvent) {
  // Following the link would merely open the index page, so the browser's own navigation is
  // stopped and logout runs in its place.
  event.preventDefault();
  void logout();
}

/** The security questions of somebody who has just signed in; the sign-in goes on after them. */
export function QuestionSetup({ title }: { title: string }) {
  const questions = useSecurityQuestions();

  async function onSaveQuestionAnserList() {
    if (questions.validate().hasErrors || !(await isConfirmed())) return;
    // Looked up after the confirmation and not before, since the session may have ended while the
    // dialog stood open.
    const user = signedInUser();
    if (!user) return showLostSession("leave");
    const answer = await send("restAdminWsUrl", "saveUserQueAnswers", {
      userId: String(user.userId),
      languageId: sessionLanguage(),
      loginName: user.loginName,
      questionAnswerList: questions.values,
    });
    if (!answer) return;
    if (Number(answer.responseCode) === 100) return goTonextPage();
    // Awaited, because the page may be left right afterwards. With code 400 it stays open and
    // keeps the typed answers.
    await showMessage(changeRefusal(answer));
    // An answer that does not fit can be mended here.
    if (Number(answer.responseCode) !== 400) openEntryPage();
  }

  return (
    <Step title={title} titleId="lblQuestionAnswer" onBack={openEntryPage} onSubmit={onSaveQuestionAnserList}>
      {session.get("passwordExpire") === "Y" && (
        <p id="passwordExpireDiv" className={classes.note}>
          {text("passwordExpireMsg", "Your Password has expired, hence please change your password")}
        </p>
      )}
      <SecurityQuestions form={questions} />
      <StepButtons main={text("default_save", "Save")} />
      <p className={classes.aside}>
        <a href={topPage("index")} onClick={signOut}>
          {text("default_logout", "Log Out")}
        </a>
      </p>
    </Step>
  );
}
