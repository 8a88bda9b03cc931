/*
 * Builds the cases for saving rules, rule groups, models and their assignments, word lists and
 * customer groups. Each load asks for records at the place that placeOf gives for the caller, and
 * shapes one of them into a save body for theirs and own to change. The word lists hang together:
 * a synonym is found through its term, and a term through its category. A rule's criteria travel
 * as parallel comma-joined lists, which the edits must keep in step.
 */
import { single } from "../../core/database";
import { demoRules } from "../../rules/shared";
import { type Row, ruleEngineOf } from "../rules";
import type { Person } from "../service";
import { formCase } from "./form-case";

/**
 * Without the const assertion both would widen to string and no longer name a particular service
 * in the calls.
 */
const [root, chat] = ["restMatrelWsUrl", "restOstrelWsUrl"] as const;
const placeOf = ({ userId }: Person) => ({ userId, clientId: 11, projectId: 21 });
/**
 * These lists begin with a comma, which is cut first: ",2,3" gives "2" and "3" instead of an empty
 * entry in front.
 */
const rowsOf = (joined: string) => joined.slice(1).split(",");

const ruleForm = formCase(root, "saveRuleType", {
  async load(who) {
    const place = placeOf(who);
    const ruleId = demoRules.aboutToLeave;
    const { loadRuleDetails = [] } = await who.call(root, "loadRuleDetails", { ...place, ruleId });
    const { savedRules = [] } = await who.call(root, "loadSavedRules", { ...place, excludeRuleFlag: "-1" });
    // The rule's name, score and group come from the list of saved rules, its criteria from the
    // call for details, so both are needed for one body.
    const { ruleGroupId, ...saved } = single(savedRules.filter((one) => one.ruleId === ruleId));
    const rows = loadRuleDetails.map(
      (row): Row => [row.fieldId, row.criteriaOperator, row.criteriaValue, row.andOrOperator],
    );
    const { ruleName, excludeRuleFlag } = saved;
    const more = { ruleId: String(ruleId), ruleName, score: String(saved.score), excludeRuleFlag };
    return { ...place, ruleEngine: ruleEngineOf(place, ruleGroupId, rows, more) };
  },
  theirs: (body) => ({
    ...body,
    ruleEngine: {
      ...body.ruleEngine,
      score: "3",
      searchValue: [",8", ...rowsOf(body.ruleEngine.searchValue).slice(1)].join(),
    },
  }),
  own: ({ ruleEngine, ...body }) => ({
    ...body,
    ruleEngine: {
      ...ruleEngine,
      ruleName: "Renamed",
      ruleGroupId: 72,
      criteriaValue: `${ruleEngine.criteriaValue},5`,
      criteriaOperator: `${ruleEngine.criteriaOperator},=`,
      searchValue: `${ruleEngine.searchValue},Ashford`,
      andOrOperator: `${ruleEngine.andOrOperator},AND`,
    },
  }),
});

const groupForm = formCase(root, "saveRuleGroup", {
  async load(who) {
    const place = placeOf(who);
    const { ruleGroups = [] } = await who.call(root, "loadRuleGroup", { ...place, activeStatus: "-1" });
    // The stored group is spread last, so its own ids win over those of the place.
    return { ruleGroup: { ...place, ...single(ruleGroups) } };
  },
  theirs: ({ ruleGroup }) => ({ ruleGroup: { ...ruleGroup, active: "N" as const } }),
  own: ({ ruleGroup }) => ({ ruleGroup: { ...ruleGroup, ruleGroupName: "Renamed" } }),
});

const modelForm = formCase(root, "saveOrUpdate", {
  async load(who) {
    const place = placeOf(who);
    const { modelLists = [] } = await who.call(root, "getModelList", { ...place, active: "-1" });
    // createdOn is taken out so that it is not sent back with the model.
    const { createdOn, ...model } = single(modelLists);
    return { ...place, model: { ...model, clientId: place.clientId } };
  },
  theirs: ({ model, ...body }) => ({ ...body, model: { ...model, active: "N" as const } }),
  own: ({ model, ...body }) => ({ ...body, model: { ...model, lang: "R" } }),
});

const assignmentForm = formCase(root, "saveModelDetail", {
  async load(who) {
    const place = placeOf(who);
    const wanted = { ...place, modelDetailId: -1, active: "-1" };
    const { modelDetailsList = [] } = await who.call(root, "getModelDetailList", wanted);
    const { modelDetailId, modelId, projectId } = single(modelDetailsList);
    // The assignment's own project replaces the one from the place, and theirs then moves it to
    // 22.
    return { ...place, modelDetailId, modelId, projectId };
  },
  theirs: (body) => ({ ...body, projectId: 22 }),
  own: (body) => ({ ...body, modelId: 93 }),
});

/** Their one field is the name. */
const wordForms = [
  formCase(chat, "saveOrUpdateCategory", {
    // categoryOf and termOf are function declarations, so they can be used above the place where
    // they stand.
    load: async (who) => ({ ...placeOf(who), ...(await categoryOf(who)) }),
    theirs: (body) => body,
    own: (body) => ({ ...body, categoryName: "Renamed" }),
  }),
  formCase(chat, "saveOrUpdateSubjectAction", {
    load: async (who) => ({ ...placeOf(who), ...(await termOf(who)), isSubject: "1" as const }),
    theirs: (body) => body,
    own: (body) => ({ ...body, subjectActionName: "Renamed" }),
  }),
  formCase(chat, "saveOrUpdateSynonyms", {
    async load(who) {
      // A synonym is saved under its term, so the term's id is needed both to list the synonyms
      // and in the body.
      const { subjectActionId } = await termOf(who);
      const { synonyms = [] } = await who.call(chat, "loadSynonyms", { ...placeOf(who), subjectActionId });
      const { synonymId, synonymName } = single(synonyms);
      return { ...placeOf(who), synonymId, synonymName, subjectActionId, parentSynonym: "1" as const };
    },
    theirs: (body) => body,
    own: (body) => ({ ...body, synonymName: "Renamed" }),
  }),
];

async function categoryOf(who: Person) {
  const wanted = { ...placeOf(who), categoryId: -1 };
  // The list calls it id, while the save body and the call for terms want categoryId.
  const { id, categoryName } = single((await who.call(chat, "loadCategories", wanted)).categories ?? []);
  return { categoryId: id, categoryName };
}

/**
 * Asks for the category first, because terms are listed by category. Nothing is kept between
 * calls, so each load reads the current state.
 */
async function termOf(who: Person) {
  const { categoryId } = await categoryOf(who);
  const wanted = { ...placeOf(who), categoryId, flag: "Subject" as const };
  const { subjectActions = [] } = await who.call(chat, "loadSubjectAction", wanted);
  const { subjectActionId, subjectActionName } = single(subjectActions);
  return { categoryId, subjectActionId, subjectActionName };
}

const segmentForm = formCase("restConfigurationWsUrl", "saveCustomerGroup", {
  async load(who) {
    const wanted = { ...placeOf(who), active: "-1" };
    const { customerGroup = [] } = await who.call("restConfigurationWsUrl", "getCustomerGroupList", wanted);
    // The whole stored group goes into the body, so fields that neither edit names are sent back
    // as they were read.
    return { userId: who.userId, clientId: 11, customerGroup: single(customerGroup) };
  },
  theirs: ({ customerGroup, ...body }) => ({
    ...body,
    customerGroup: { ...customerGroup, active: "N" as const },
  }),
  own: ({ customerGroup, ...body }) => ({
    ...body,
    customerGroup: { ...customerGroup, customerGroupName: "Renamed" },
  }),
});

/**
 * The word forms are an array themselves and are spread to keep this list flat.
 */
export const ruleForms = [ruleForm, groupForm, modelForm, assignmentForm, ...wordForms, segmentForm];
