import { useEffect, useMemo, useState } from "react";
import { accepted, callRestWebService } from "../../common/request";
import { whileBusy } from "../../common/screen/busy";
import { onShowMsgDialog, showDialog, showLostNetwork } from "../../common/screen/dialogs";
import { currentUser } from "../../common/signed-in/user";
import { session } from "../../common/stores";
import { text } from "../../common/texts/labels";
import { forgetDraft } from "../../common/typed/drafts";
import { useDraft } from "../../common/typed/use-draft";
import { type Answers, encodeAnswers, firstComplaint, type Given } from "./answers";
import { buildForm, type Form, type Question } from "./definition";

const draft = "survey";
const languageId = () => session.get("sessionLanguageId") ?? "1";

/** The survey that is due, if any. */
async function loadForm(): Promise<Form | undefined> {
  const user = currentUser();
  const { clientId, projectId, userId, userTypeId, userTypeCode } = user;
  const answer = await callRestWebService("restAdminWsUrl", "getSchoolSurveydetails", {
    clientId,
    projectId,
    userId,
    languageId: languageId(),
    userTypeId,
    userTypeCode,
  });
  if (!accepted(answer)) return undefined;
  return buildForm(answer.getSchoolSurveyQuestionResponse, JSON.parse(answer.labels), user);
}

const filledIn = (questions: Question[]): Answers =>
  Object.fromEntries(
    questions.map((question) => [
      question.id,
      { text: (question.kind === "text" && question.filled) || "", chosen: [] },
    ]),
  );

async function send(form: Form | undefined, answers: ReturnType<typeof encodeAnswers>) {
  const { surveyAnswers, surveySubAnswers } = answers;
  const body = {
    surveyDetailId: form?.surveyId ?? "",
    surveyAnswers,
    userId: currentUser().userId,
    languageId: languageId(),
    surveySubAnswers,
  };
  const answer = await callRestWebService("restAdminWsUrl", "saveSurveyAnswers", body, {
    once: true,
  }).catch(() => showLostNetwork("stay"));
  if (!answer) return;
  if (accepted(answer)) {
    forgetDraft(draft);
    location.replace("landing");
  } else if (answer.responseCode !== 401) void onShowMsgDialog(text("survey_failed", "Error occurred"));
}

export function useSurvey() {
  const [form, setForm] = useState<Form>();
  const [state, setState] = useState<"loading" | "loaded" | "failed">("loading");
  const [given, setGiven] = useDraft<Answers>(draft, {});
  const questions = useMemo(() => form?.sections.flatMap((section) => section.questions) ?? [], [form]);
  const answers = { ...filledIn(questions), ...given };

  useEffect(() => {
    let isShown = true;
    loadForm().then(
      (loaded) => {
        if (!isShown) return;
        setForm(loaded);
        setState("loaded");
      },
      () => {
        if (!isShown) return;
        setState("failed");
        showLostNetwork("stay");
      },
    );
    return () => {
      isShown = false;
    };
  }, []);

  /** Gives the question that still wants an answer, once its message was read. */
  const save = async (): Promise<Question | undefined> => {
    const missing = firstComplaint(questions, answers);
    if (missing) {
      await showDialog({ id: "Error_Alert", message: missing.message, persistent: true });
      return missing.question;
    }
    await whileBusy(() => send(form, encodeAnswers(questions, answers)));
  };
  const answer = ({ id }: Question, given: Given) => setGiven((before) => ({ ...before, [id]: given }));
  return { form, state, answers, answer, save };
}
