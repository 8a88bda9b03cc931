/*
 * Loads the lists that the event editor picks from and turns each answer into a function from an
 * event's own entries to options. The requests therefore don't depend on the event; its entries
 * are applied later, when a list is asked for its options. The second export works on the same
 * lists and replaces the placeholder for a first row with a real id.
 */
import { asOperation } from "../../../common/request/answer-texts";
import { type Query, useService } from "../../../common/request/use-service";
import { contextAsNumbers } from "../../../common/signed-in/user";
import { choicesFor, type Option, option, toOptions } from "../../../parts/form/options";
import { firstRow, type PickListName, type Picks } from "./event-record";

/** What a list offers to an event that has these entries of it: they stay, whatever has become of them. */
type Choices = (own: string[]) => Option[];
/**
 * A list's data is a function to call with the event's ids, and it is undefined as long as its
 * query has no data.
 */
export type PickLists = Record<PickListName, Query<Choices>>;

/**
 * Keeps everything else about the query, such as its loading state, and swaps only the data, so
 * the result can be used wherever a query is expected.
 */
const choices = <Data>(
  query: Query<Data>,
  offer: (data: Data, own: string[]) => Option[],
): Query<Choices> => {
  // Without data there must be no function either: one that ran offer on undefined would fail on
  // the first property it reads.
  const { data } = query;
  return { ...query, data: data && ((own) => offer(data, own)) };
};

/**
 * Every useService call runs on each render in the same order, as React requires of hooks, so none
 * may be moved behind a condition.
 */
export function usePickLists(): PickLists {
  const root = "restConfigurationWsUrl";
  const who = contextAsNumbers();
  const all = { ...who, active: "-1" };
  const types = useService(root, "getRiskTypeList", all, asOperation("getRiskTypeList"));
  const segments = useService(root, "getCustomerGroupList", all, asOperation("getCustomerGroupList"));
  const resolutions = useService(
    root,
    "getResolutionOptionList",
    { ...all, userId: -1 },
    asOperation("getResolutionOptionList"),
  );
  const methods = useService(root, "getEscalationDetailList", all, asOperation("getEscalationDetailList"));
  const rules = useService(
    "restMatrelWsUrl",
    "loadSavedRules",
    { ...who, userId: -1, excludeRuleFlag: "-1" },
    asOperation("loadSavedRules"),
  );
  const templates = useService(
    "restOstrelWsUrl",
    "getRechoutTemplates",
    { ...who, reachoutId: 0, tFlag: "Y" },
    asOperation("getRechoutTemplates"),
  );
  const surveys = useService(
    "restClamoroWsUrl",
    "createQuestionList",
    who,
    asOperation("createQuestionList"),
  );
  // A rule may have become an exclude rule since, or none.
  const rulesThat = (selects: boolean) =>
    choices(rules, ({ savedRules }, own) =>
      savedRules
        .filter((rule) => (rule.excludeRuleFlag === "N") === selects || own.includes(String(rule.ruleId)))
        .map(({ ruleId, ruleName, active, excludeRuleFlag }) => {
          // The remarks explain why a rule is listed at all. For the selecting list, an inactive
          // rule with excludeRuleFlag "Y" that the event already uses reads "Name (inactive)
          // (excludes)". The excluding list adds only the first remark.
          const remarks = [
            active === "N" && "(inactive)",
            selects && excludeRuleFlag !== "N" && "(excludes)",
          ];
          return option(ruleId, [ruleName, ...remarks].filter(Boolean).join(" "));
        }),
    );
  // The e-mail templates and surveys ignore the event's own entries and offer just what the
  // service returned.
  return {
    riskId: choices(types, (a, own) => choicesFor(a.riskTypes, own, (row) => [row.id, row.name])),
    selCustomerGroup: choices(segments, (a, own) =>
      choicesFor(a.customerGroup, own, (row) => [row.customerGroupId, row.customerGroupName]),
    ),
    selRule: rulesThat(true),
    excludeRule: rulesThat(false),
    selResolutions: choices(resolutions, (a, own) =>
      choicesFor(a.resolutionOption, own, (row) => [row.resolutionId, row.resolutionName]),
    ),
    escalationHeaderId: choices(methods, (a, own) =>
      choicesFor(a.escalationDetails, own, (row) => [row.headerId, row.headerName]),
    ),
    emailTemplates: choices(templates, (a) =>
      toOptions(a.reachoutTemplates, (row) => [row.reachoutTemplateId, row.reachoutTemplateName]),
    ),
    surveyList: choices(surveys, (a) => toOptions(a.createQuestionList, (row) => [row.id, row.name])),
  };
}

/** The chosen ids, with those of lists that still stand on their first row. */
export const chosen = (picks: Picks, lists: PickLists) =>
  Object.fromEntries(
    Object.entries(picks).map(([name, ids]) => {
      // One placeholder among the ids replaces the whole pick by the first option; picks without
      // it pass through unchanged.
      if (!ids.includes(firstRow)) return [name, ids];
      // Called with no own entries, so an event's retired entry can't become the default. A list
      // that is empty or not loaded yet gives an empty pick.
      const options = lists[name as PickListName].data?.([]) ?? [];
      return [name, options.slice(0, 1).map(({ value }) => value)];
    }),
  ) as Picks;
