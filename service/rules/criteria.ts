/*
 * Checks a rule as the editor sends it and turns it into the source, target and criteria that a
 * rule stores. The editor sends each column of the rows as one comma-separated text;
 * parseDefinition splits these, makes sure they line up, lets targetFieldsByRow place the target
 * fields and has faultOf judge the rows one by one. The first fault ends the work with a refusal,
 * so a caller gets either a complete definition or none.
 */
import type { Static } from "@sinclair/typebox";
import type { ruleEngine } from "../../contract/rules";
import { parseDay } from "../core/days";
import { badInput } from "../core/refusal";
import type { Criterion, Operator } from "../tables/rules";
import { comparesFields, isNumber, isOperator, valuesOf } from "./conditions";
import { type FieldType, fieldOf, type Source, sources, type Target, targets } from "./sources";

type Sent = Static<typeof ruleEngine>;

export const maxRows = 16;
const maxValueLength = 1000;
const ordering: Operator[] = [">", ">=", "<", "<=", "=", "in"];

/**
 * For each field type, the operators it allows, the test that each typed value must pass, and the
 * words for the refusal. Text has no ordering operators, and "TODAY" goes with dates alone.
 */
const types: Record<FieldType, { operators: Operator[]; fits(typed: string): boolean; wanted: string }> = {
  number: { operators: ordering, fits: isNumber, wanted: "a number" },
  date: {
    operators: [...ordering, "TODAY"],
    fits: (typed) => parseDay(typed) !== undefined,
    wanted: "a date (MM/DD/YYYY)",
  },
  text: { operators: ["=", "begins with", "contains", "in"], fits: () => true, wanted: "a text" },
};

/** A row list begins with a comma. */
const entriesOf = (list: string) => (list ? list.replace(/^,/, "").split(",") : []);

/** The target field of each row. The list leaves out the rows that have none. */
function targetFieldsByRow(sent: Sent, values: string[], operators: string[]): (string | undefined)[] {
  const named = entriesOf(sent.targetFieldNames);
  // No names, or one for each row, need no placing.
  if (named.length === 0 || named.length === values.length) return named;
  const withoutValue = [...values.keys()].filter((i) => !values[i]?.trim());
  const needingOne = withoutValue.filter((i) => operators[i] !== "TODAY");
  // Rows with "TODAY" also lack a value but seldom need a target, so they are passed over unless
  // there are more names than other rows. Operators ">", "TODAY", ">" with values "5", "", "" and
  // the one name 401 give row 2 (counted from 0) the 401. With the names 402 and 401, rows 1 and 2
  // get one each.
  const guessed = needingOne.length < named.length ? withoutValue : needingOne;
  // Row numbers that were sent win over the guess. They count from 0, like the indexes in
  // `guessed`.
  const rows = sent.targetFieldRows ? entriesOf(sent.targetFieldRows).map(Number) : guessed;
  const byRow = values.map((_, i) => named[rows.indexOf(i)]);
  // A name that found no row is refused; dropping it would save a rule that means something else.
  if (byRow.filter((id) => id !== undefined).length < named.length)
    throw badInput("There are more target fields than rows without a value.");
  return byRow;
}

/**
 * Returns the first fault, or undefined for a good row. The order matters: the field and the
 * operator must be known before their type can be looked up and judged.
 */
function faultOf(row: Criterion, source: Source, target: Target | undefined): string | undefined {
  const field = fieldOf(source, row.fieldId);
  const targetField = fieldOf(target, row.targetFieldId);
  if (!field) return "the data source has no such field.";
  if (row.targetFieldId !== undefined && !targetField) return "the target source has no such field.";
  if (!isOperator(row.operator)) return "there is no such operator.";
  if (!["AND", "OR"].includes(row.connector)) return "the connector must be AND or OR.";
  if (row.value.length > maxValueLength) return `the value is longer than ${maxValueLength} characters.`;
  // The typed value is compared with the target field if there is one, so that field's type
  // decides.
  const { name, type } = targetField ?? field;
  const { operators, fits, wanted } = types[type];
  if (!operators.includes(row.operator)) return `"${row.operator}" cannot be used with ${name}.`;
  // Has to come before the value checks, which would hold the blank value against `fits`.
  if (row.operator === "TODAY") return row.value.trim() ? '"Today" takes no value.' : undefined;
  if (!comparesFields(row)) return valuesOf(row).every(fits) ? undefined : `${name} needs ${wanted}.`;
  // Reached when the two fields are compared: a single field is no list for "in" to search.
  if (row.operator === "in") return '"in" needs values, separated by ";".';
  return type === field.type ? undefined : `${field.name} cannot be compared with ${name}.`;
}

/** What the editor sent as a rule's source, target and rows, or the refusal that names the first fault. */
export function parseDefinition(sent: Sent) {
  const targetName = ["", "-1"].includes(sent.targetDataSource) ? null : sent.targetDataSource;
  const source = sources.get(sent.dataSource);
  const target = targets.get(targetName ?? "");
  if (!source) throw badInput("There is no such data source.");
  if (targetName && !target) throw badInput("There is no such target source.");

  const fieldIds = entriesOf(sent.criteriaValue);
  const operators = entriesOf(sent.criteriaOperator);
  const values = entriesOf(sent.searchValue);
  const connectors = entriesOf(sent.andOrOperator);
  if (fieldIds.length === 0 || fieldIds.length > maxRows)
    throw badInput(`A rule needs 1 to ${maxRows} rows.`);
  // A comma inside a value shows up as one entry too many: "Ashford,Eastwick" for a single row
  // gives two values.
  if ([operators, values, connectors].some(({ length }) => length !== fieldIds.length))
    throw badInput(
      'The rows do not line up. A value cannot hold a comma; separate the values of "in" by ";".',
    );

  // Needs the length check above, since it reads values and operators by the same row index.
  const targetFields = targetFieldsByRow(sent, values, operators);
  const criteria = fieldIds.map((fieldId, i) => {
    // The cast promises more than has been checked so far; faultOf confirms operator, connector
    // and fields before the row is used. targetFieldId is left out altogether for "" and "-1",
    // because its absence is what marks a row without a target.
    const row = {
      fieldId: Number(fieldId),
      operator: operators[i],
      value: values[i],
      connector: connectors[i],
      ...(targetFields[i] && targetFields[i] !== "-1" && { targetFieldId: Number(targetFields[i]) }),
    } as Criterion;
    const fault = faultOf(row, source, target);
    if (fault) throw badInput(`Row ${i + 1}: ${fault}`);
    return row;
  });
  return { source: sent.dataSource, target: targetName, criteria };
}
