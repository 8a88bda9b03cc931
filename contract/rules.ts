import { Type } from "@sinclair/typebox";
import { endpoint, Flag, formEndpoint, Id, list, maybe, nullable, Text } from "./endpoint";
import { context } from "./fields";
import { chatEndpoints, chatImportEndpoints } from "./rules/chat";
import { Name } from "./rules/fields";
import { modelEndpoints } from "./rules/models";

/** A "," and the value of each row. */
const RowList = Text(20_000);

const editsRules = { pages: ["rule", "rule_details"] } as const;
const editsGroups = { pages: ["rule-group"] } as const;
const eventPages = ["eventnotification", "reachOut", "customreachout"] as const;

export const ruleEngine = Type.Object({
  clientId: Id,
  dataSource: Text(),
  ruleId: Id,
  ruleName: Name,
  ruleGroupId: Id,
  score: Text(),
  targetDataSource: Text(),
  /** Only the rows that have a target field. */
  targetFieldNames: RowList,
  excludeRuleFlag: Flag,
  /** The field ids. */
  criteriaValue: RowList,
  criteriaOperator: RowList,
  /** The typed values. */
  searchValue: RowList,
  andOrOperator: RowList,
  /** The rows, counted from 0, that a shorter `targetFieldNames` belongs to. Without it, those without a value. */
  targetFieldRows: maybe(RowList),
});

const ruleHead = {
  ruleId: Id,
  clientId: Id,
  ruleName: Text(),
  dataSource: Text(),
  /** "-1" for none. */
  targetDataSource: Text(),
  /** "N" an ordinary rule; "Y" and "P" exclude. */
  excludeRuleFlag: Text(),
};
const group = { ruleGroupId: Id, ruleGroupName: Name, active: Flag };

// Status requests carry the present flag, and the record gets the other one.
const ruleEndpoints = {
  loadSavedRules: endpoint(
    { pages: [...editsRules.pages, "eventnotification"] },
    { ...context, excludeRuleFlag: Text(2) },
    {
      savedRules: list(
        Type.Object({ ...ruleHead, ...group, score: Type.Number(), resultOutputFields: Text() }),
      ),
    },
  ),
  statusUpdateRule: endpoint(
    editsRules,
    { ...context, ruleId: Id, active: Flag },
    { ruleStatusUpdate: Type.Boolean() },
  ),
  loadDataSource: endpoint(editsRules, context, { dataSourceList: list(Text()) }),
  loadTargetSources: endpoint(editsRules, context, { targetSources: list(Text()) }),
  loadFields: endpoint(
    editsRules,
    { ...context, dataSource: Text() },
    {
      loadFieldDetails: list(
        Type.Object({
          fieldId: Id,
          fieldColumnDisplay: Text(),
          type: Text(),
          /** The values that it can have, where these are few words. */
          words: maybe(list(Text())),
        }),
      ),
    },
  ),
  loadRuleDetails: endpoint(
    editsRules,
    { ...context, ruleId: Id },
    {
      loadRuleDetails: list(
        Type.Object({
          ...ruleHead,
          fieldId: Id,
          criteriaOperator: Text(),
          /** Here it is the typed value. */
          criteriaValue: Text(),
          andOrOperator: Text(),
          targetFieldNames: Text(),
        }),
      ),
    },
  ),
  saveRuleType: formEndpoint(editsRules, { ...context, ruleEngine }, { ruleId: Id }),
  /** With `dataSource` -1 the rules count as in an event: inactive ones not at all, exclude rules against. */
  loadRuleDataExportDetails: endpoint(
    { pages: [...editsRules.pages, ...eventPages] },
    {
      ...context,
      userId: maybe(Id),
      ruleIds: Text(1000),
      resultOutputColumns: nullable(Text()),
      dataSource: Type.Unsafe<string | number>(Text()),
      /** Whom this event reaches as it is stored now: a colleague may have changed it since its list was loaded. */
      eventId: maybe(Id),
    },
    {
      ruleDataExportDetails: list(
        Type.Object({
          id: Id,
          ruleName: Text(),
          columnName: Text(),
          minValue: Text(),
          maxValue: Text(),
          averageValue: Text(),
          standardDeviation: Text(),
          missingValuesPercentage: Text(),
          totalRecords: Id,
        }),
      ),
    },
  ),
  downloadRuleReport: endpoint(
    editsRules,
    {
      clientId: Id,
      projectId: Id,
      id: Id,
      fileName: Text(),
      resultOutputColumns: Text(),
      dataSource: Text(),
    },
    { fileUrl: Text() },
  ),

  loadRuleGroup: endpoint(
    { pages: [...editsRules.pages, ...editsGroups.pages, "eventnotification"] },
    { ...context, activeStatus: Type.Unsafe<string | number>(Text(2)) },
    { ruleGroups: list(Type.Object(group)) },
  ),
  saveRuleGroup: formEndpoint(editsGroups, { ruleGroup: Type.Object({ ...group, ...context }) }, {}),
  activateInactivateRuleGroup: endpoint(editsGroups, { ruleGroupId: Id, status: Flag }, {}),
};

export const rules = {
  restMatrelWsUrl: { ...ruleEndpoints, ...modelEndpoints },
  restOstrelWsUrl: chatEndpoints,
  restDtsUtilityWsUrl: chatImportEndpoints,
};
