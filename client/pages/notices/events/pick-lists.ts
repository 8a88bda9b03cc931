import { asOperation } from "../../../common/request/answer-texts";
import { type Query, useService } from "../../../common/request/use-service";
import { contextAsNumbers } from "../../../common/signed-in/user";
import type { Option } from "../../../parts/form/options";
import { toOptions } from "../../../parts/form/options";
import { firstRow, type PickListName, type Picks } from "./event-record";

export type PickLists = Record<PickListName, Query<Option[]>>;

const choices = <Data>(
  query: Query<Data>,
  rows: (data: Data) => [id: number, name: string][],
): Query<Option[]> => ({
  ...query,
  data: query.data && toOptions(rows(query.data), (row) => row),
});

export function usePickLists(): PickLists {
  const root = "restConfigurationWsUrl";
  const who = contextAsNumbers();
  const active = { ...who, active: "Y" };
  const types = useService(root, "getRiskTypeList", active, asOperation("getRiskTypeList"));
  const segments = useService(root, "getCustomerGroupList", active, asOperation("getCustomerGroupList"));
  const resolutions = useService(
    root,
    "getResolutionOptionList",
    { ...active, userId: -1 },
    asOperation("getResolutionOptionList"),
  );
  const methods = useService(root, "getEscalationDetailList", active, asOperation("getEscalationDetailList"));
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
  const rulesThat = (selects: boolean) =>
    choices(rules, ({ savedRules }) =>
      savedRules
        .filter((rule) => (rule.excludeRuleFlag === "N") === selects)
        .map((rule) => [rule.ruleId, rule.active === "Y" ? rule.ruleName : `${rule.ruleName} (inactive)`]),
    );
  return {
    riskId: choices(types, (a) => a.riskTypes.map((row) => [row.id, row.name])),
    selCustomerGroup: choices(segments, (a) =>
      a.customerGroup.map((row) => [row.customerGroupId, row.customerGroupName]),
    ),
    selRule: rulesThat(true),
    excludeRule: rulesThat(false),
    selResolutions: choices(resolutions, (a) =>
      a.resolutionOption.map((row) => [row.resolutionId, row.resolutionName]),
    ),
    escalationHeaderId: choices(methods, (a) =>
      a.escalationDetails.map((row) => [row.headerId, row.headerName]),
    ),
    emailTemplates: choices(templates, (a) =>
      a.reachoutTemplates.map((row) => [row.reachoutTemplateId, row.reachoutTemplateName]),
    ),
    surveyList: choices(surveys, (a) => a.createQuestionList.map((row) => [row.id, row.name])),
  };
}

/** The picks that their lists offer, in list order. Those of a list that has not arrived stay, so a save loses none. */
export const offered = (picks: Picks, lists: PickLists) =>
  Object.fromEntries(
    Object.entries(picks).map(([name, ids]) => {
      const options = lists[name as PickListName].data?.map(({ value }) => value);
      if (ids.includes(firstRow)) return [name, options?.slice(0, 1) ?? []];
      return [name, options?.filter((id) => ids.includes(id)) ?? ids];
    }),
  ) as Picks;
