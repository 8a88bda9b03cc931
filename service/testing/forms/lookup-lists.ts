/*
 * Edit forms for the lists that administrators maintain: locations, departments, categories,
 * actions, risk types and resolution options. Each case opens a stored record through the same
 * calls as its page, builds the unchanged request, and derives a colleague's edit and an own edit
 * from it. Several forms pack many values into one text, `clientLabel` or `gradeIds`; there both
 * edits change different parts of the same field, so comparing whole fields would not be enough to
 * keep both.
 */
import { single } from "../../core/database";
import type { Person } from "../service";
import { formCase } from "./form-case";

const root = "restConfigurationWsUrl";
const all = { userId: -1, clientId: -1, projectId: -1, active: "-1" };

const lists = "restVoxtrelWsUrl";
const placeOf = ({ userId }: Person) => ({ userId, projectId: -1, clientId: 11 });

interface Label {
  id: number;
  languageId: number;
  name: string;
}
/**
 * Packs labels as id, language and name: two names of location 4 become "4~1~Gym|4~7~Turnhalle".
 * `translated` then finds a name by its language between two tildes, and changes nothing where
 * that language is absent.
 */
const joined = (labels: Label[]) => labels.map((row) => `${row.id}~${row.languageId}~${row.name}`).join("|");
/** Another text in one language. */
const translated = <Body extends { clientLabel: string }>(body: Body, languageId: number, text: string) => ({
  ...body,
  clientLabel: body.clientLabel.replace(new RegExp(`(~${languageId}~)[^|]*`), `$1${text}`),
});
/** Their names in English and German. */
const namedForms = [
  formCase(lists, "saveOrUpdateIncidentLocation", {
    async load(who) {
      const { incidentLocations = [] } = await who.call(lists, "loadAdminIncidentLocationList", {
        clientId: 11,
      });
      const locationId = single(incidentLocations).id;
      const wanted = { clientId: 11, locationId };
      const labels = await who.call(lists, "loadIncidentLocationClientLabelById", wanted);
      return {
        ...placeOf(who),
        locationId,
        locationText: "",
        clientLabel: joined(labels.incidentLocations ?? []),
      };
    },
    // The colleague changes language 7 and the own edit language 1, both within the one
    // `clientLabel`.
    theirs: (body) => translated(body, 7, "Halle"),
    own: (body) => translated(body, 1, "Hall"),
  }),
  formCase(lists, "saveOrUpdateDepartment", {
    async load(who) {
      const { departments = [] } = await who.call(lists, "loadDepartmentList", { clientId: 11 });
      const departmentId = single(departments).id;
      const labels = await who.call(lists, "loadDepartmentClientLabelById", { clientId: 11, departmentId });
      return {
        ...placeOf(who),
        departmentId,
        departmentText: "",
        clientLabel: joined(labels.departments ?? []),
      };
    },
    theirs: (body) => translated(body, 7, "Vorstand"),
    own: (body) => translated(body, 1, "Board"),
  }),
];

/**
 * The own edit changes a name, the grades and the type at once, while the colleague's touches the
 * grades only.
 */
const categoryForm = formCase(lists, "saveOrUpdateCategory", {
  async load(who) {
    const { categoryList = [] } = await who.call(lists, "loadAdminCategoryList", { clientId: 11 });
    const { id: categoryId, gradeIds, categoryType } = single(categoryList);
    const labels = await who.call(lists, "loadCategoryClientLabelById", { clientId: 11, categoryId });
    const own = { categoryId, categoryText: "", gradeIds, categoryType };
    return { ...placeOf(who), ...own, clientLabel: joined(labels.categoryList ?? []) };
  },
  // Each edit drops another grade from the same list: "1,2,3" becomes "2,3" here and "1,2" in the
  // own edit. With both applied, "2" remains.
  theirs: (body) => ({ ...body, gradeIds: without(body.gradeIds, 1) }),
  own: (body) => ({
    ...translated(body, 1, "Renamed"),
    gradeIds: without(body.gradeIds, 3),
    categoryType: "Positive" as const,
  }),
});

/**
 * Compares whole ids, so dropping 1 from "1,11" leaves "11". As a `const` below `categoryForm` it
 * can be used there only inside functions that run after this module has loaded.
 */
const without = (ids = "", id: number) =>
  ids
    .split(",")
    .filter((one) => one !== String(id))
    .join();

const actionsOf = async (who: Person) =>
  (await who.call(lists, "loadAdminReportsActionsList", { clientId: 11 })).teacherResponseActions ?? [];

const actionForms = [
  formCase(lists, "saveOrUpdateReportAction", {
    async load(who) {
      const { labelId: actionId, isClosed } = single(await actionsOf(who));
      const loaded = await who.call(lists, "loadReportActionClientLabelById", { clientId: 11, actionId });
      // These rows carry their id as `labelId`, while `joined` reads `id`; without the copy the
      // text would begin with "undefined".
      const labels = (loaded.teacherResponseActions ?? []).map((row) => ({ ...row, id: row.labelId }));
      return { ...placeOf(who), actionId, actionText: "", isClosed, clientLabel: joined(labels) };
    },
    theirs: (body) => ({ ...body, isClosed: body.isClosed === "Y" ? ("N" as const) : ("Y" as const) }),
    own: (body) => translated(body, 1, "Talk"),
  }),
  formCase(lists, "saveOrUpdateReportActionSequence", {
    // Actions without a number, or with 0, are left out of the sequence.
    async load(who) {
      const numbers = (await actionsOf(who)).flatMap(({ labelId, seqId }) =>
        seqId ? [[labelId, seqId]] : [],
      );
      // Here the middle part is the position and the last is a fixed 1: action 5 in second place
      // gives "5~2~1".
      return { clientId: 11, clientLabel: numbers.map(([id, number]) => `${id}~${number}~1`).join("|") };
    },
    // Anchored at the end, so only the last action moves: "5~1~1|6~2~1|8~3~1" ends in "8~98~1".
    theirs: (body) => ({ ...body, clientLabel: body.clientLabel.replace(/\d+~1$/, "98~1") }),
    // The lookahead allows no further bar, which picks the action before the last: the same text
    // gets "6~97~1" in its middle. With fewer than two actions nothing matches and the text stays
    // as it is.
    own: (body) => ({ ...body, clientLabel: body.clientLabel.replace(/~\d+~1\|(?=[^|]*$)/, "~97~1|") }),
  }),
];

export const lookupListForms = [
  ...namedForms,
  categoryForm,
  ...actionForms,
  formCase(root, "saveRiskType", {
    async load(who) {
      const { riskTypes = [] } = await who.call(root, "getRiskTypeList", all);
      return { userId: who.userId, clientId: -1, riskType: single(riskTypes) };
    },
    // The whole record is sent either way: the colleague switches it off, and the own edit, made
    // from the loaded record, still says the old `active` beside the new name.
    theirs: ({ riskType, ...body }) => ({ ...body, riskType: { ...riskType, active: "N" as const } }),
    own: ({ riskType, ...body }) => ({ ...body, riskType: { ...riskType, name: "Flood" } }),
  }),
  formCase(root, "saveResolutionOption", {
    async load(who) {
      const { resolutionOption = [] } = await who.call(root, "getResolutionOptionList", all);
      return { userId: who.userId, clientId: -1, resolutionOption: single(resolutionOption) };
    },
    // The other way round from risk types: here the colleague renames and the own edit switches
    // off.
    theirs: (body) => ({
      ...body,
      resolutionOption: { ...body.resolutionOption, resolutionName: "Mediation" },
    }),
    own: (body) => ({ ...body, resolutionOption: { ...body.resolutionOption, active: "N" as const } }),
  }),
];
