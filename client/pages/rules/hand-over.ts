import { session } from "../../common/stores";

interface ListedRule {
  ruleId: number;
  ruleGroupId: number;
  score: number;
  dataSource: string;
  resultOutputFields: string;
}

/** The rule's details carry neither group nor weight: the editor takes them from here. */
export function handOver(rule: { ruleId: number; ruleGroupId: number | string; score: number | string }) {
  for (const key of ["ruleId", "ruleGroupId", "score"] as const) session.set(key, rule[key]);
}

export function onAddById() {
  handOver({ ruleId: 0, ruleGroupId: 0, score: 0 });
  location.assign("rule_details");
}

export function onEditById(rule: ListedRule) {
  handOver(rule);
  session.set("ruleEngineViewResult", `${rule.dataSource}|${rule.resultOutputFields}`);
  location.assign("rule_details");
}

/** The rule that the list opened, if it opened one. */
export function handedOver() {
  const [ruleId, ruleGroupId] = [Number(session.get("ruleId")), Number(session.get("ruleGroupId"))];
  if (!ruleId || !ruleGroupId) return undefined;
  const score = Number(session.get("score"));
  const columns = session.get("ruleEngineViewResult")?.split("|")[1] ?? "null";
  return {
    ruleId,
    ruleGroupId,
    // A tiny weight would otherwise come back as "1e-7", which a save refuses.
    score: score ? score.toLocaleString("en", { useGrouping: false, maximumFractionDigits: 10 }) : "",
    resultOutputFields: columns === "null" ? "" : columns,
  };
}
