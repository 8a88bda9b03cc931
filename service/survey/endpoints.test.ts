/*
 * Checks first that answers survive being joined into one string and split again, then the survey
 * endpoints on a shared test service. The order of the service tests matters: saving answers ends
 * the survey for the person, so the test that loads it comes before the one that saves.
 */
import { asc } from "drizzle-orm";
import { afterAll, beforeAll, describe, expect, test } from "vitest";
import { joinAnswers, splitAnswers } from "../../contract/survey-answers";
import { surveyAnswer } from "../tables/survey";
import { type Person, startTestService, type TestService } from "../testing/service";

describe("answers on their way", () => {
  test("ordinary texts and ids travel as they are", () => {
    const entries = [
      ["2", "11", "31", "Main hall"],
      ["2", "12", "35", ""],
      ["2", "13", "40,42"],
    ];
    expect(joinAnswers(entries)).toBe("2~11~31~Main hall|2~12~35~|2~13~40,42");
    expect(joinAnswers([])).toBe("");
  });

  test.each(["~", "|", "\\", "\\~", "a|b~c\\|d\\\\", "|~|", "", " 50 % & <b>\"'\n", "🙂~é"])(
    "%j arrives whole",
    (text) => {
      // The text stands first, in the middle and last in an entry, so that separators and escapes
      // are tried at each edge.
      const entries = [
        ["1", text],
        [text, text, "2"],
      ];
      expect(splitAnswers(joinAnswers(entries))).toEqual(entries);
    },
  );
});

let service: TestService;
let person: Person;
beforeAll(async () => {
  service = await startTestService();
  person = await service.as("survey");
});
afterAll(() => service.close());

const claims = () => ({
  userId: person.userId,
  clientId: 12,
  projectId: 24,
  userTypeId: 3,
  userTypeCode: "HM",
});
const load = (languageId = 1, who = person) =>
  who.call("restAdminWsUrl", "getSchoolSurveydetails", { ...claims(), languageId });
/**
 * The sender can differ from `person`, while the body keeps the id of `person`. That is how a test
 * answers in somebody else's name.
 */
const save = (surveyAnswers: string, surveySubAnswers = "", who = person) =>
  who.call("restAdminWsUrl", "saveSurveyAnswers", {
    surveyDetailId: "1",
    surveyAnswers,
    userId: person.userId,
    languageId: 7,
    surveySubAnswers,
  });
const kept = () => service.db.select().from(surveyAnswer).orderBy(asc(surveyAnswer.id));

test("a survey is shown to its own people, in their language", async () => {
  const { getSchoolSurveyQuestionResponse: rows = [], labels = "" } = await load(7);
  expect(JSON.parse(labels).SurveyHeader).toBe("Sicherheit im Ausbildungszentrum");
  expect(JSON.parse((await load(26)).labels ?? "").SurveyHeader).toBe("Safety at the training centre");
  // A Set keeps the order of first appearance, so this checks the order of the questions as well.
  expect([...new Set(rows.map((row) => row.questionCode))]).toEqual([
    "name",
    "safety",
    "place",
    "frequency",
    "help",
    "change",
  ]);
  const cells = rows.filter((row) => row.questionType === "table");
  // Cells come column by column with three rows each, so the fourth is the first row of the second
  // column.
  expect(cells.map((cell) => `${cell.subQuestionCode} ${cell.subOptionCode}`).slice(0, 4)).toEqual([
    "surveySubQuestion1 subOption1",
    "surveySubQuestion1 subOption2",
    "surveySubQuestion1 subOption3",
    "surveySubQuestion2 subOption1",
  ]);

  const colleague = await service.as("manager.k");
  expect((await load(1, colleague)).responseCode).toBe(401);
  // With the colleague's own id the request is allowed, but no survey is due: 200 instead of 401.
  const own = { ...claims(), userId: colleague.userId, languageId: 1 };
  expect((await colleague.call("restAdminWsUrl", "getSchoolSurveydetails", own)).responseCode).toBe(200);
});

test("answers are kept whole, refused where they do not fit, and end the survey", async () => {
  const { getSchoolSurveyQuestionResponse: rows = [] } = await load();
  const option = (code: string, position = 0) => {
    const row = rows.filter((r) => r.questionCode === code)[position];
    return { question: String(row?.surveyQuestionId), id: String(row?.surveyOptionId), row };
  };
  // Holds both separators, the escape sign, a NUL and markup. Only the NUL may be missing from
  // what is stored.
  const text = "Licht | Türen ~ \\ und \u0000<b>mehr</b>";
  const change = option("change");
  const answers = joinAnswers([["2", change.question, change.id, text]]);

  // The option exists in this survey but belongs to another question.
  expect((await save(joinAnswers([["2", change.question, option("safety").id, text]]))).responseCode).toBe(
    400,
  );
  expect((await save("~~x|")).responseCode).toBe(400);
  const repeated = joinAnswers([["2", change.question, `${change.id},${change.id}`, text]]);
  expect((await save(repeated)).responseCode).toBe(400);
  expect((await save(answers, "", await service.as("manager.k"))).responseCode).toBe(401);
  // None of the refused attempts may have left a row behind.
  expect(await kept()).toEqual([]);

  // Position 4 counts from zero: after the three cells of the first column it is the second row of
  // the second column.
  const { row: cell } = option("frequency", 4);
  const table = ["2", cell?.surveyQuestionId, cell?.surveySubQuestionId, cell?.surveySubOptionId].join("~");
  expect((await save(answers)).responseCode).toBe(100);
  // The first "saved" may be lost on the way: the same again replaces and says so.
  expect((await save(answers, table)).responseCode).toBe(100);
  // Two rows and not three: the second save has replaced the text of the first one, not added to
  // it.
  expect(await kept()).toMatchObject([
    { text: text.replace("\u0000", ""), optionId: change.row?.surveyOptionId },
    { text: null, optionId: cell?.surveySubOptionId },
  ]);
  expect((await load()).responseCode).toBe(200);
});
