/*
 * Holds the survey's state: one hook requests the due survey, the other builds its form, keeps the
 * answers as a draft and sends them. Prefilled answers are not stored but worked out on each
 * render and laid under the draft. Sending looks for a gap first, then saves, and only after a
 * successful save forgets the draft and leaves the page.
 */
import { useMemo } from "react";
import type { Answer } from "../../../contract/subjects";
import { accepted } from "../../common/request";
import { save } from "../../common/request/save";
import { useService } from "../../common/request/use-service";
import { leaveFor } from "../../common/screen/busy";
import { showDialog } from "../../common/screen/dialogs";
import { currentUser, requestContext } from "../../common/signed-in/user";
import { text } from "../../common/texts/labels";
import { forgetDraft } from "../../common/typed/drafts";
import { useDraft } from "../../common/typed/use-draft";
import { type Answers, encodeAnswers, firstComplaint, type Given } from "./answers";
import { buildForm, type Question } from "./definition";

/**
 * useDraft and forgetDraft must be given the same key, or the draft would outlive the saved
 * survey.
 */
const draft = "survey";

export function useDueSurvey() {
  const { clientId, projectId, userId, userTypeId, userTypeCode } = currentUser();
  const { languageId } = requestContext();
  const body = { clientId, projectId, userId, languageId, userTypeId, userTypeCode };
  // 200: no survey is due.
  return useService("restAdminWsUrl", "getSchoolSurveydetails", body, { empty: [200] });
}

const filledIn = (questions: Question[]): Answers =>
  Object.fromEntries(
    questions.map((question) => [
      question.id,
      { text: (question.kind === "text" && question.filled) || "", chosen: [] },
    ]),
  );

export function useSurvey(due: Answer<"restAdminWsUrl", "getSchoolSurveydetails">) {
  // Parses the labels and rebuilds the form only when the reply changes. The form is undefined if
  // the reply was not accepted or has no rows.
  const form = useMemo(
    () =>
      accepted(due)
        ? buildForm(due.getSchoolSurveyQuestionResponse, JSON.parse(due.labels), currentUser())
        : undefined,
    [due],
  );
  const [given, setGiven] = useDraft<Answers>(draft, {});
  const questions = form?.sections.flatMap((section) => section.questions) ?? [];
  // The draft comes last, so an answer in it replaces the prefilled one for that question.
  const answers = { ...filledIn(questions), ...given };

  /** Gives the question that still wants an answer, once its message was read. */
  const send = async (): Promise<Question | undefined> => {
    const missing = firstComplaint(questions, answers);
    if (missing) {
      await showDialog({ id: "Error_Alert", message: missing.message, persistent: true });
      return missing.question;
    }
    const { userId, languageId } = requestContext();
    const body = { surveyDetailId: form?.surveyId ?? "", userId, languageId };
    const saved = await save(
      "restAdminWsUrl",
      "saveSurveyAnswers",
      { ...body, ...encodeAnswers(questions, answers) },
      { texts: { refused: text("survey_failed", "Error occurred") }, reload: false },
    );
    // After a failed save the draft stays for another try, and the caller gets no question to move
    // to.
    if (!saved) return;
    forgetDraft(draft);
    leaveFor("landing", "replace");
  };
  // Builds on the previous draft and not on the one this render saw, so answers given in quick
  // succession do not overwrite each other.
  const answer = ({ id }: Question, given: Given) => setGiven((before) => ({ ...before, [id]: given }));
  return { form, answers, answer, send };
}
