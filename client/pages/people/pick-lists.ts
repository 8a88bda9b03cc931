/*
 * Loads the choice lists of a person's form and shapes them into options. Four lists are requested
 * with one scope and gathered into a single object with a common loaded flag and the first
 * failure. For an existing person, listsFor then adds the values that the record holds but the
 * service does not offer, so that the form can still show them.
 */
import type { PersonRecord } from "../../../contract/people";
import { asOperation } from "../../common/request/answer-texts";
import { useService } from "../../common/request/use-service";
import { requestContext } from "../../common/signed-in/user";
import type { Option } from "../../parts/form/options";
import { keyedOptions, labelOf } from "../../parts/form/options";
import { typeName, typeOf } from "./captions";
import { configuration } from "./messages";

/**
 * Sorts the given array in place and returns it. The comparison goes by character codes and not by
 * language, so "Z" comes before "a".
 */
const byLabel = (options: Option[]) =>
  options.sort((a, b) => (a.label < b.label ? -1 : Number(a.label > b.label)));

/**
 * The keys are the service's endpoints, and they also limit which names usePickList accepts; the
 * values name the load for asOperation.
 */
const operations = {
  getGrade: "loadGrade",
  getLoginType: "loadLoginType",
  getClass: "loadClass",
  getReportTo: "loadReportTo",
  getLoginStatus: "loginLoginStatus",
};

interface Scope {
  clientId: string;
  projectId: string;
  loginTypeId?: string;
}

/**
 * Without a scope the body is undefined too, so a caller can call the hook before it knows the
 * client. Until there is data, the options are made from undefined.
 */
export function usePickList(name: keyof typeof operations, scope: Scope | undefined) {
  const { userId, languageId } = requestContext();
  // The ids go out as text, and the language with a leading blank.
  const body = scope && { ...scope, userId: String(userId), languageId: ` ${languageId}` };
  const query = useService(configuration, name, body, { ...asOperation(operations[name]), empty: [200] });
  return { ...query, options: keyedOptions(query.data?.poiLists) };
}

export function sessionScope(): Scope {
  const { clientId, projectId } = requestContext();
  return { clientId: String(clientId), projectId };
}

/** The lists of a person's form. Everybody has the same superiors to choose from, whatever the login type. */
export function usePickLists(scope: Scope | undefined) {
  // These are hooks, so the four calls must stay unconditional and in the same order. That order
  // also decides which error is reported as `failed` when several lists break down.
  const grades = usePickList("getGrade", scope);
  const loginTypes = usePickList("getLoginType", scope);
  const classes = usePickList("getClass", scope);
  const superiors = usePickList("getReportTo", scope);
  const queries = [grades, loginTypes, classes, superiors];
  return {
    failed: queries.find((query) => query.error),
    isLoaded: queries.every((query) => query.data),
    grades: byLabel(grades.options),
    loginTypes: byLabel(loginTypes.options),
    classes: classes.options,
    superiors: superiors.options,
  };
}
export type PickLists = ReturnType<typeof usePickLists>;

/** Where there is one superior alone, nobody has to choose. */
export const onlySuperior = ({ superiors }: Pick<PickLists, "superiors">) =>
  superiors.length === 1 ? superiors.map(({ value }) => value) : [];

/**
 * Appends an own option unless its value is empty or already has a label among the offered ones.
 * With "7" offered, an own "7" is dropped and an own "9" goes to the end, even in a list sorted
 * before.
 */
const joined = (offered: Option[], own: Option[]) => [
  ...offered,
  ...own.filter(({ value }) => value && !labelOf(offered, value)),
];

/** Adds what is not offered and may stay all the same: inactive departments and superiors, and being a stakeholder. */
export const listsFor = (lists: PickLists, record: PersonRecord): PickLists => ({
  ...lists,
  grades: joined(lists.grades, [{ value: typeOf(record), label: typeName(record) }]),
  loginTypes: joined(lists.loginTypes, [{ value: typeOf(record), label: typeName(record) }]),
  classes: joined(lists.classes, [{ value: record.classId, label: record.className }]),
  superiors: joined(lists.superiors, keyedOptions(record.superiors)),
});
