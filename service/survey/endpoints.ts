/*
 * Hands out the survey that is due for the caller and stores the answers. Both handlers first make
 * sure that the user id in the body is the caller's own. Loading sends one flat row for each
 * option; saving checks the answers against the same options.
 */
import type { survey } from "../../contract/survey";
import { notFound, Refusal } from "../core/refusal";
import { assertSamePerson } from "../requests/caller";
import type { Handlers } from "../requests/endpoints";
import { readAnswers } from "./answers";
import { type DefinedOption, isMeantFor, optionsOf, saveResponse, textsOf } from "./queries";
import { dueSurvey } from "./shared";

/**
 * An option in a table column fills the "sub" fields and leaves the plain option fields null; any
 * other option does the reverse. A cell in row 2 gets the code "subOption2".
 */
function definitionRow({ section, question, option, column }: DefinedOption) {
  return {
    surveyDetailId: section.surveyId,
    surveySectionId: section.id,
    surveySectionCode: section.code,
    surveyQuestionId: question.id,
    questionCode: question.code,
    questionType: question.type,
    questionSeq: question.number,
    surveyOptionId: column ? null : option.id,
    optionType: column ? null : option.kind,
    surveySubQuestionId: column?.id ?? null,
    subQuestionCode: column?.code ?? null,
    subOptionType: column ? option.kind : null,
    surveySubOptionId: column ? option.id : null,
    subOptionCode: column ? `subOption${option.row}` : null,
  };
}

export const surveyHandlers: Handlers<typeof survey> = {
  restAdminWsUrl: {
    getSchoolSurveydetails: async ({ db, caller, body }) => {
      assertSamePerson(caller, body.userId);
      const surveyId = await dueSurvey(db, caller);
      // Having no survey is an ordinary outcome, hence a refusal with code 200.
      if (!surveyId) throw new Refusal(200, "No survey is due.");
      return {
        getSchoolSurveyQuestionResponse: (await optionsOf(db, surveyId)).map(definitionRow),
        labels: await textsOf(db, surveyId, body.languageId),
      };
    },
    saveSurveyAnswers: async ({ db, caller, body }) => {
      assertSamePerson(caller, body.userId);
      // Sent by a page that had nothing to ask: the person goes on.
      if (!body.surveyDetailId) return {};
      const surveyId = Number(body.surveyDetailId);
      if (!(await isMeantFor(db, surveyId, caller))) throw notFound();
      // All answers are read before anything is stored, so one that does not fit refuses the whole
      // set.
      const answers = readAnswers(await optionsOf(db, surveyId), body.surveyAnswers, body.surveySubAnswers);
      const { languageId } = body;
      await saveResponse(db, { surveyId, accountId: caller.userId, languageId }, answers);
      return {};
    },
  },
};
