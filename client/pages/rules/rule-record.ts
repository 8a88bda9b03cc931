/*
 * Translates a rule between the editor's values and the records of the service, and checks the
 * values. `valuesOf` gathers the detail records, one for each criteria row, into a single object;
 * `ruleEngineOf` goes the other way and packs the rows column by column into comma lists. In the
 * editor's values "-1" means that nothing is chosen.
 */
import type { Answer } from "../../../contract/subjects";

export const maxRows = 16;

export const blankRow = { fieldId: "-1", operator: "-1", targetFieldId: "-1", value: "", connector: "AND" };
export type CriteriaRow = typeof blankRow;

const blankRule = {
  ruleId: 0,
  ruleName: "",
  ruleGroupId: "-1",
  dataSource: "-1",
  score: "",
  targetDataSource: "-1",
  isExcluding: false,
  rows: [blankRow],
};
export type RuleValues = typeof blankRule;

type Details = Answer<"restMatrelWsUrl", "loadRuleDetails">["loadRuleDetails"];

/** A saved rule as the editor's values. */
export function valuesOf(details: Details, listed: Pick<RuleValues, "ruleGroupId" | "score">): RuleValues {
  // No details give a blank rule, and `listed` is then ignored as well.
  if (!details?.[0]) return blankRule;
  const { ruleId, ruleName, dataSource, targetDataSource, excludeRuleFlag } = details[0];
  // Facts about the rule itself come from the first record alone, while each record adds a row. A
  // connector other than "AND" is read as "OR", and an empty target field as "-1".
  const rows = details.map((row) => ({
    fieldId: String(row.fieldId),
    operator: row.criteriaOperator,
    targetFieldId: row.targetFieldNames || "-1",
    value: row.criteriaValue,
    connector: row.andOrOperator === "AND" ? "AND" : "OR",
  }));
  return {
    ruleId,
    ruleName,
    dataSource,
    targetDataSource,
    isExcluding: excludeRuleFlag !== "N",
    rows,
    ...listed,
  };
}

/**
 * Each entry gets a comma in front, so empty ones keep their place: "" and "5" give ",,5", and no
 * entries give "".
 */
const rowList = (entries: (string | number)[]) => entries.map((entry) => `,${entry}`).join("");

/** The record that `saveRuleType` takes. */
export function ruleEngineOf({ rows, ...rule }: RuleValues, clientId: number) {
  // Rows without a target field are skipped, which loses their positions. With targets "-1", "4"
  // and "9" the names are ",4,9" and `targetFieldRows` is ",1,2", counted from 0.
  const targeted = rows.filter((row) => row.targetFieldId !== "-1");
  // When all rows have a target, or none has, the positions would add nothing and are left out of
  // the record.
  const isShorter = targeted.length > 0 && targeted.length < rows.length;
  const targetFieldRows = rowList(rows.flatMap((row, i) => (targeted.includes(row) ? i : [])));
  return {
    clientId,
    dataSource: rule.dataSource,
    ruleId: String(rule.ruleId),
    ruleName: rule.ruleName,
    ruleGroupId: rule.ruleGroupId,
    score: rule.score.trim() || "0",
    targetDataSource: rule.targetDataSource,
    targetFieldNames: rowList(targeted.map((row) => row.targetFieldId)),
    excludeRuleFlag: rule.isExcluding ? ("Y" as const) : ("N" as const),
    criteriaValue: rowList(rows.map((row) => row.fieldId)),
    criteriaOperator: rowList(rows.map((row) => row.operator)),
    searchValue: rowList(rows.map((row) => row.value)),
    andOrOperator: rowList(rows.map((row) => row.connector)),
    ...(isShorter && { targetFieldRows }),
  };
}

/** The faults by field, in the order in which they are told. */
export function isValidate({ ruleName, ruleGroupId, dataSource, rows }: RuleValues) {
  const faults: Record<string, string> = {};
  if (!ruleName.trim()) faults.ruleName = "Please , Eneter Rule name.";
  if (ruleGroupId === "-1") faults.ruleGroupId = "Please , select rule group name .";
  if (dataSource === "-1") faults.dataSource = "Please , select data source name .";
  // Keys such as "rows.0.value" are form paths, so a fault belongs to its own input. A value "1,2"
  // would become two entries and shift those of later rows.
  for (const [i, { fieldId, operator, value }] of rows.entries()) {
    if (fieldId === "-1") faults[`rows.${i}.fieldId`] = "Please , select field name .";
    if (operator === "-1") faults[`rows.${i}.operator`] = "Please , select criteria operator.";
    // The row lists have no escape for their separator.
    if (value.includes(","))
      faults[`rows.${i}.value`] =
        `Row ${i + 1}: a value cannot hold a comma. Separate the values of "in" by ";".`;
  }
  return faults;
}
