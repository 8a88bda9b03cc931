/*
 * Turns the flat rows and the texts of a survey definition into a form of sections, questions, and
 * options or table cells. buildForm groups the rows by section and question, and readQuestion
 * passes each group to the reader for its kind. Labels do not stand in the rows: they are looked
 * up by a code or by a key made from a position, so the order of the rows within a question
 * decides which label goes where.
 */
import type { Answer } from "../../../contract/subjects";
import type { SignedInUser } from "../../common/signed-in/user";

export type Row = NonNullable<
  Answer<"restAdminWsUrl", "getSchoolSurveydetails">["getSchoolSurveyQuestionResponse"]
>[number];
type Texts = { [key: string]: string | Texts | undefined };

interface Asked {
  id: number;
  sectionId: number;
  code: string;
  /** Shown: counts over the whole form. */
  number: number;
  /** The definition's own count, which messages name. */
  seq: number;
  label: string;
}
export interface TextQuestion extends Asked {
  kind: "text";
  optionId: number | null;
  /** Known already, and not to be changed. */
  filled?: string;
}
export interface ChoiceQuestion extends Asked {
  kind: "one" | "many";
  options: { id: number; label: string }[];
  /** The option that asks for a text as well. */
  textOptionId?: number;
  textLabel: string;
}
export interface TableQuestion extends Asked {
  kind: "table";
  columns: { id: number; label: string }[];
  rows: { code: string; label: string; cells: { id: number; columnId: number }[] }[];
}
export type Question = TextQuestion | ChoiceQuestion | TableQuestion;

interface Form {
  surveyId: string;
  header: string;
  info: string;
  sections: { id: number; heading: string; questions: Question[] }[];
}

/**
 * This and textsAt return an empty value when the key is null, unknown or holds the other kind of
 * entry, so a missing translation leaves a blank label and does not throw.
 */
const textAt = (texts: Texts, key: string | null) => {
  const found = texts[key ?? ""];
  return typeof found === "string" ? found : "";
};
const textsAt = (texts: Texts, key: string | null) => {
  const found = texts[key ?? ""];
  return typeof found === "object" ? found : {};
};

/**
 * Keeps the first row for each value, in order of appearance. Rows with the same value need not be
 * neighbours, so a section interrupted by another still comes out once.
 */
const firstOfEach = (rows: Row[], key: "surveySectionId" | "surveyQuestionId" | "surveySubQuestionId") =>
  rows.filter((row, i) => rows.findIndex((other) => other[key] === row[key]) === i);

function readOptions(asked: Asked, rows: Row[], texts: Texts): Omit<ChoiceQuestion, "kind"> {
  // Labels go by position among the rows that have an option id: the first gets option1. The slice
  // caps the options by the number of texts: three texts, queLabel, option1 and option2, allow two
  // options.
  const options = rows
    .filter((row) => row.surveyOptionId !== null)
    // One text of the entry is the question's own.
    .slice(0, Object.keys(texts).length - 1)
    .map((row, i) => ({
      id: row.surveyOptionId ?? 0,
      label: textAt(texts, `option${i + 1}`),
      hasText: /textBox|textArea/.test(row.optionType ?? ""),
    }));
  // If several options mention a text box, the first one counts.
  const textOptionId = options.find((option) => option.hasText)?.id;
  return { ...asked, options, textOptionId, textLabel: textAt(texts, "otherQueLabel") };
}

function readTable(asked: Asked, rows: Row[], texts: Texts): TableQuestion {
  const columns = firstOfEach(rows, "surveySubQuestionId");
  const [first] = columns;
  // Row labels are read from the entry of the first column alone; the other columns need only
  // their heading.
  const rowTexts = textsAt(texts, first?.subQuestionCode ?? null);
  // The first column also decides how many rows there are. With cells 61 and 62 in it, the codes
  // are subOption1 and subOption2, and each row then gathers the cells of all columns that carry
  // its code.
  const codes = rows
    .filter((row) => row.surveySubQuestionId === first?.surveySubQuestionId)
    .map((_row, i) => `subOption${i + 1}`);
  return {
    ...asked,
    kind: "table",
    columns: columns.map((column, i) => ({
      id: column.surveySubQuestionId ?? 0,
      label: textAt(textsAt(texts, `surveySubQuestion${i + 1}`), "queSubLabel"),
    })),
    rows: codes.map((code) => ({
      code,
      label: textAt(rowTexts, code),
      cells: firstOfEach(
        rows.filter((row) => row.subOptionCode === code),
        "surveySubQuestionId",
      ).map((cell) => ({ id: cell.surveySubOptionId ?? 0, columnId: cell.surveySubQuestionId ?? 0 })),
    })),
  };
}

/** Of the things on the page that a question may be filled from, there is one: the signed-in person. */
function knownAnswer(texts: Texts, user: SignedInUser): string {
  if (texts.autoPopulateObj !== "SurveyUser") return "";
  // The text under autoPopulate names the property of the user to read; a property without a value
  // gives an empty string.
  return String(user[textAt(texts, "autoPopulate") as keyof SignedInUser] ?? "");
}

/** The first row decides what kind of question it is. Some have none and are left out. */
function readQuestion(number: number, rows: Row[], labels: Texts, user: SignedInUser): Question[] {
  const [first] = rows;
  if (!first) return [];
  const texts = textsAt(labels, first.questionCode);
  const asked = {
    id: first.surveyQuestionId,
    sectionId: first.surveySectionId,
    code: first.questionCode,
    number,
    seq: first.questionSeq,
    label: textAt(texts, "queLabel"),
  };
  if (first.questionType === "textbox") {
    // Undefined is what leaves the field open for typing: TextField locks it for any string.
    const filled = first.optionType === "autoPopulate" ? knownAnswer(texts, user) : undefined;
    return [{ ...asked, kind: "text", optionId: first.surveyOptionId, filled }];
  }
  // The type is compared exactly, and on the first row alone, so later rows may be
  // "radiobutton/textBox". A kind that matches nothing, such as "slider", gives an empty list,
  // which flatMap drops.
  if (first.optionType === "radiobutton") return [{ kind: "one", ...readOptions(asked, rows, texts) }];
  if (first.optionType === "checkbox") return [{ kind: "many", ...readOptions(asked, rows, texts) }];
  return first.questionType === "table" ? [readTable(asked, rows, texts)] : [];
}

/** The definition is a flat list: a row for each option, and for each cell of a table. */
export function buildForm(rows: Row[], labels: Texts, user: SignedInUser): Form | undefined {
  const [first] = rows;
  if (!first) return undefined;
  const own = rows.filter((row) => row.surveyDetailId === first.surveyDetailId);
  // Runs on across sections and also counts questions that are left out, so the shown numbers can
  // have gaps: 1, 2, 4, 5 when the third is dropped.
  let count = 0;
  return {
    surveyId: String(first.surveyDetailId),
    header: textAt(labels, "SurveyHeader"),
    info: textAt(labels, "SurveyHeaderInfo"),
    sections: firstOfEach(own, "surveySectionId").map((section) => {
      const inSection = rows.filter((row) => row.surveySectionId === section.surveySectionId);
      return {
        id: section.surveySectionId,
        heading: textAt(labels, section.surveySectionCode),
        questions: firstOfEach(inSection, "surveyQuestionId").flatMap((question) =>
          readQuestion(
            ++count,
            rows.filter((row) => row.surveyQuestionId === question.surveyQuestionId),
            labels,
            user,
          ),
        ),
      };
    }),
  };
}
