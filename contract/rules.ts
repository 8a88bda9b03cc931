import { Type } from "@sinclair/typebox";
import { endpoint, Flag, Id, list, maybe, nullable, Text } from "./endpoint";
import { ActiveFilter, context } from "./fields";
import { withWorkbook, workbook } from "./imports";

/** Roomy, so that a name that is too long gets a refusal that says so. */
const Name = Text(5000);
/** A "," and the value of each row. */
const RowList = Text(20_000);

const keepsRules = { pages: ["rule", "rule_details"] };
const keepsGroups = { pages: ["rule-group"] };
const eventPages = ["eventnotification", "reachOut", "customreachout"];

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
    { pages: [...keepsRules.pages, "eventnotification"] },
    { ...context, excludeRuleFlag: Text(2) },
    {
      savedRules: list(
        Type.Object({ ...ruleHead, ...group, score: Type.Number(), resultOutputFields: Text() }),
      ),
    },
  ),
  statusUpdateRule: endpoint(
    keepsRules,
    { ...context, ruleId: Id, active: Flag },
    { ruleStatusUpdate: Type.Boolean() },
  ),
  loadDataSource: endpoint(keepsRules, context, { dataSourceList: list(Text()) }),
  loadTargetSources: endpoint(keepsRules, context, { targetSources: list(Text()) }),
  loadFields: endpoint(
    keepsRules,
    { ...context, dataSource: Text() },
    { loadFieldDetails: list(Type.Object({ fieldId: Id, fieldColumnDisplay: Text(), type: Text() })) },
  ),
  loadRuleDetails: endpoint(
    keepsRules,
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
  saveRuleType: endpoint(keepsRules, { ...context, ruleEngine }, { ruleId: Id }),
  /** With `dataSource` -1 the rules count as in an event: inactive ones not at all, exclude rules against. */
  loadRuleDataExportDetails: endpoint(
    { pages: [...keepsRules.pages, ...eventPages] },
    {
      ...context,
      userId: maybe(Id),
      ruleIds: Text(1000),
      resultOutputColumns: nullable(Text()),
      dataSource: Type.Unsafe<string | number>(Text()),
      excludeRuleIds: maybe(Text(1000)),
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
    keepsRules,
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
    { pages: [...keepsRules.pages, ...keepsGroups.pages, "eventnotification"] },
    { ...context, activeStatus: Type.Unsafe<string | number>(Text(2)) },
    { ruleGroups: list(Type.Object(group)) },
  ),
  saveRuleGroup: endpoint(keepsGroups, { ruleGroup: Type.Object({ ...group, ...context }) }, {}),
  activateInactivateRuleGroup: endpoint(keepsGroups, { ruleGroupId: Id, status: Flag }, {}),
};

const keepsModels = { pages: ["custom-model"] };
const assignsModels = { pages: ["custommodelassignment"] };
const model = {
  modelId: Id,
  /** The module. */
  managerId: Id,
  managerName: Text(),
  modelName: Name,
  modelFilePath: Text(),
  modelFileName: Text(),
  srcPath: Text(),
  targetPath: Text(),
  lang: Text(),
  active: Flag,
  modelDescription: Text(2000),
  userId: Id,
};
const modelLists = list(Type.Object({ ...model, createdOn: Text() }));

const modelEndpoints = {
  /** On this root it answers models, not modules. */
  loadManagers: endpoint(keepsModels, { ...context, managerId: Id }, { modelLists }),
  getModelList: endpoint(assignsModels, { ...context, active: ActiveFilter }, { modelLists }),
  /** `updateRecordCount` is the id of the saved model. */
  saveOrUpdate: endpoint(
    keepsModels,
    { ...context, model: Type.Object({ ...model, clientId: Id }) },
    { updateRecordCount: Id },
  ),
  /** The one status request that carries the wanted flag. */
  activeDeactive: endpoint(
    keepsModels,
    { ...context, modelId: Id, activeStatusValue: Flag },
    { updateRecordStatus: Type.Boolean() },
  ),
  uploadModelRelatedFiles: endpoint(
    keepsModels,
    { ...context, byteData: Type.String(), fileName: Text(), modelId: Id },
    { fileUploadStatus: Text() },
    { bodyLimit: 15 * 1024 * 1024 },
  ),
  getModelDetailList: endpoint(
    assignsModels,
    { ...context, modelDetailId: Id, active: ActiveFilter },
    {
      modelDetailsList: list(
        Type.Object({
          modelDetailId: Id,
          modelId: Id,
          modelName: Text(),
          active: Flag,
          projectId: Id,
          projectName: Text(),
          clientId: Id,
          clientName: Text(),
          modelDescription: Text(),
        }),
      ),
    },
  ),
  /** `clientId` and `projectId` are the chosen ones. */
  saveModelDetail: endpoint(
    assignsModels,
    { ...context, modelDetailId: Id, modelId: Id },
    { modelDetailId: Id },
  ),
  statusUpdateModelDetail: endpoint(assignsModels, { modelDetailId: Id, active: Flag }, {}),
};

const keepsWords = { pages: ["subject-action"] };
const readsWords = { pages: ["subject-action", "ostrel"] };
/** "1" a subject, "0" an action. */
const KindDigit = Type.Union([Type.Literal("0"), Type.Literal("1")]);
const subjectAction = { subjectActionId: Id, subjectActionName: Name, categoryId: Id };
const synonym = { synonymId: Id, synonymName: Name, subjectActionId: Id };

const chatEndpoints = {
  loadCategories: endpoint(
    readsWords,
    { ...context, categoryId: Id },
    { categories: list(Type.Object({ id: Id, categoryName: Text(), active: Flag })) },
  ),
  saveOrUpdateCategory: endpoint(keepsWords, { ...context, categoryId: Id, categoryName: Name }, {}),
  inActivateCategory: endpoint(keepsWords, { categoryId: Id, activeStatus: Flag }, {}),
  /** `synonyms` are the names of the active ones. */
  loadSubjectAction: endpoint(
    readsWords,
    { ...context, categoryId: Id, flag: Type.Union([Type.Literal("Subject"), Type.Literal("Action")]) },
    { subjectActions: list(Type.Object({ ...subjectAction, active: Flag, synonyms: list(Text()) })) },
  ),
  saveOrUpdateSubjectAction: endpoint(keepsWords, { ...context, ...subjectAction, isSubject: KindDigit }, {}),
  inActivateSubjectAction: endpoint(
    keepsWords,
    { subjectActionId: Id, active: Flag },
    { resultFlag: Type.Boolean() },
  ),
  loadSynonyms: endpoint(
    keepsWords,
    { ...context, subjectActionId: Id },
    { synonyms: list(Type.Object({ ...synonym, active: Flag })) },
  ),
  saveOrUpdateSynonyms: endpoint(keepsWords, { ...context, ...synonym, parentSynonym: KindDigit }, {}),
  inActivateSynonym: endpoint(keepsWords, { synonymId: Id, active: Flag }, {}),
};

export const rules = {
  restMatrelWsUrl: { ...ruleEndpoints, ...modelEndpoints },
  restOstrelWsUrl: chatEndpoints,
  restDtsUtilityWsUrl: {
    loadDTSList: endpoint(
      keepsWords,
      { ...context, fileType: Text(), dtsCode: Text() },
      { dtsList: list(Type.Object({ id: Id, displayName: Text() })) },
    ),
    /** Its `responseMessage` says what was added. */
    importDataWithDts: endpoint(keepsWords, { ...context, dtsId: Id, ...workbook }, {}, withWorkbook),
  },
};
