/*
 * Declares the request and answer shapes for maintaining categories, the subjects and actions
 * within them and their synonyms, and for importing such data from a workbook. The ids link the
 * levels: a category id selects subject-actions, and a subject-action id selects synonyms. Each
 * entry also names the pages it belongs to.
 */
import { Type } from "@sinclair/typebox";
import { endpoint, Flag, formEndpoint, Id, list, Text } from "../endpoint";
import { context } from "../fields";
import { withWorkbook, workbook } from "../imports";
import { Name } from "./fields";

const editsWords = { pages: ["subject-action"] } as const;
/**
 * Used by the two loads of categories and subject-actions only; `loadSynonyms` takes `editsWords`,
 * although it reads too.
 */
const readsWords = { pages: ["subject-action", "ostrel"] } as const;
/** "1" a subject, "0" an action. */
const KindDigit = Type.Union([Type.Literal("0"), Type.Literal("1")]);
/**
 * Shared by the answer rows and the save request, so a field added here changes both. `active`
 * stays outside because the save does not carry it.
 */
const subjectAction = { subjectActionId: Id, subjectActionName: Name, categoryId: Id };
const synonym = { synonymId: Id, synonymName: Name, subjectActionId: Id };

/**
 * The same choice is spelled in two ways: subjects are loaded with `flag` "Subject" but saved with
 * `isSubject` "1". The status requests differ as well, `activeStatus` for a category and `active`
 * for the other two.
 */
export const chatEndpoints = {
  loadCategories: endpoint(
    readsWords,
    { ...context, categoryId: Id },
    { categories: list(Type.Object({ id: Id, categoryName: Text(), active: Flag })) },
  ),
  saveOrUpdateCategory: formEndpoint(editsWords, { ...context, categoryId: Id, categoryName: Name }, {}),
  inActivateCategory: endpoint(editsWords, { categoryId: Id, activeStatus: Flag }, {}),
  /** `synonyms` are the names of the active ones. */
  loadSubjectAction: endpoint(
    readsWords,
    { ...context, categoryId: Id, flag: Type.Union([Type.Literal("Subject"), Type.Literal("Action")]) },
    { subjectActions: list(Type.Object({ ...subjectAction, active: Flag, synonyms: list(Text()) })) },
  ),
  saveOrUpdateSubjectAction: formEndpoint(
    editsWords,
    { ...context, ...subjectAction, isSubject: KindDigit },
    {},
  ),
  inActivateSubjectAction: endpoint(
    editsWords,
    { subjectActionId: Id, active: Flag },
    { resultFlag: Type.Boolean() },
  ),
  loadSynonyms: endpoint(
    editsWords,
    { ...context, subjectActionId: Id },
    { synonyms: list(Type.Object({ ...synonym, active: Flag })) },
  ),
  saveOrUpdateSynonyms: formEndpoint(editsWords, { ...context, ...synonym, parentSynonym: KindDigit }, {}),
  inActivateSynonym: endpoint(editsWords, { synonymId: Id, active: Flag }, {}),
};

/**
 * The import needs a `dtsId`, so the list comes first.
 */
export const chatImportEndpoints = {
  loadDTSList: endpoint(
    editsWords,
    { ...context, fileType: Text(), dtsCode: Text() },
    { dtsList: list(Type.Object({ id: Id, displayName: Text() })) },
  ),
  /** Its `responseMessage` says what was added. */
  importDataWithDts: endpoint(editsWords, { ...context, dtsId: Id, ...workbook }, {}, withWorkbook),
};
