import { session } from "../../common/stores";

type ListedRule = Record<"ruleId" | "ruleGroupId" | "score", number | string>;

/** The rule's details carry neither group nor weight: the editor takes them from here. */
export function handOver(rule: ListedRule) {
  for (const key of ["ruleId", "ruleGroupId", "score"] as const) session.set(key, rule[key]);
}

export function onEditById(rule: ListedRule) {
  handOver(rule);
  location.assign("rule_details");
}

export const onAddById = () => onEditById({ ruleId: 0, ruleGroupId: 0, score: 0 });

/** The rule that the list opened, if it opened one. */
export function handedOver() {
  const [ruleId, ruleGroupId] = [Number(session.get("ruleId")), Number(session.get("ruleGroupId"))];
  if (!ruleId || !ruleGroupId) return undefined;
  const score = Number(session.get("score"));
  return {
    ruleId,
    ruleGroupId,
    // A tiny weight would otherwise come back as "1e-7", which a save refuses.
    score: score ? score.toLocaleString("en", { useGrouping: false, maximumFractionDigits: 10 }) : "",
  };
}
