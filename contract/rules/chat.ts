import { Type } from "@sinclair/typebox";
import { endpoint, Flag, Id, list, Text } from "../endpoint";
import { context } from "../fields";
import { withWorkbook, workbook } from "../imports";
import { Name } from "./fields";

const keepsWords = { pages: ["subject-action"] } as const;
const readsWords = { pages: ["subject-action", "ostrel"] } as const;
/** "1" a subject, "0" an action. */
const KindDigit = Type.Union([Type.Literal("0"), Type.Literal("1")]);
const subjectAction = { subjectActionId: Id, subjectActionName: Name, categoryId: Id };
const synonym = { synonymId: Id, synonymName: Name, subjectActionId: Id };

export const chatEndpoints = {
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

export const chatImportEndpoints = {
  loadDTSList: endpoint(
    keepsWords,
    { ...context, fileType: Text(), dtsCode: Text() },
    { dtsList: list(Type.Object({ id: Id, displayName: Text() })) },
  ),
  /** Its `responseMessage` says what was added. */
  importDataWithDts: endpoint(keepsWords, { ...context, dtsId: Id, ...workbook }, {}, withWorkbook),
};
