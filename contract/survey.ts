import { Type } from "@sinclair/typebox";
import { endpoint, Id, list, nullable, Text } from "./endpoint";

/** One row an option, or a cell of a table; what they have in common is repeated. */
const definitionRow = Type.Object({
  surveyDetailId: Id,
  surveySectionId: Id,
  surveySectionCode: Type.String(),
  surveyQuestionId: Id,
  questionCode: Type.String(),
  questionType: Type.String(),
  questionSeq: Id,
  surveyOptionId: nullable(Id),
  optionType: nullable(Type.String()),
  surveySubQuestionId: nullable(Id),
  subQuestionCode: nullable(Type.String()),
  subOptionType: nullable(Type.String()),
  surveySubOptionId: nullable(Id),
  subOptionCode: nullable(Type.String()),
});

/** A due survey is shown before the one-time code is asked for. */
const beforeCode = { whileOwing: ["code"] } as const;

export const survey = {
  restAdminWsUrl: {
    getSchoolSurveydetails: endpoint(
      "signedIn",
      { clientId: Id, projectId: Id, userId: Id, languageId: Id, userTypeId: Id, userTypeCode: Text(10) },
      // The labels are a JSON text.
      { getSchoolSurveyQuestionResponse: list(definitionRow), labels: Type.String() },
      beforeCode,
    ),
    saveSurveyAnswers: endpoint(
      "signedIn",
      {
        // Empty where no survey was shown.
        surveyDetailId: Type.String({ pattern: "^\\d{0,9}$" }),
        surveyAnswers: Text(500_000),
        userId: Id,
        languageId: Id,
        surveySubAnswers: Text(100_000),
      },
      {},
      beforeCode,
    ),
  },
};
