import type { Person } from "./service";

export const root = "restMatrelWsUrl";

/** Field id, operator, typed value, connector, and the id of a target field. */
export type Row = [number | string, string, string?, string?, number?];

interface Place {
  clientId: number;
  projectId: number;
  userId: number;
}

/** Saves a rule as the editor does. `more` replaces fields of the record. */
export function ruleEngineOf(place: Place, ruleGroupId: number, rows: Row[], more: object = {}) {
  const list = (entry: (row: Row) => unknown, of = rows) => of.map((row) => `,${entry(row)}`).join("");
  return {
    clientId: place.clientId,
    dataSource: "Customers",
    ruleId: "0",
    ruleName: "A rule",
    ruleGroupId,
    score: "0",
    targetDataSource: "-1",
    targetFieldNames: list(
      (row) => row[4],
      rows.filter((row) => row[4]),
    ),
    excludeRuleFlag: "N" as const,
    criteriaValue: list((row) => row[0]),
    criteriaOperator: list((row) => row[1]),
    searchValue: list((row) => row[2] ?? ""),
    andOrOperator: list((row) => row[3] ?? "AND"),
    ...more,
  };
}

export const saveRule = (
  who: Person,
  place: Place,
  ...rule: [ruleGroupId: number, rows: Row[], more?: object]
) => who.call(root, "saveRuleType", { ...place, ruleEngine: ruleEngineOf(place, ...rule) });
