import type { PersonRecord } from "../../../contract/people";
import { asOperation } from "../../common/request/answer-texts";
import { useService } from "../../common/request/use-service";
import { requestContext } from "../../common/signed-in/user";
import type { Option } from "../../parts/form/options";
import { keyedOptions, labelOf } from "../../parts/form/options";
import { typeName, typeOf } from "./captions";
import { configuration } from "./messages";

const byLabel = (options: Option[]) =>
  options.sort((a, b) => (a.label < b.label ? -1 : Number(a.label > b.label)));

function usePickList(name: "getGrade" | "getClass" | "getReportTo", operation: string, clientId?: string) {
  const body = clientId ? { clientId, languageId: requestContext().languageId } : undefined;
  const query = useService(configuration, name, body, { ...asOperation(operation), empty: [200] });
  return { ...query, options: keyedOptions(query.data?.poiLists) };
}

/** The lists of a person's form. Everybody has the same superiors to choose from. */
export function usePickLists(clientId: string | undefined) {
  const grades = usePickList("getGrade", "loadGrade", clientId);
  const classes = usePickList("getClass", "loadClass", clientId);
  const superiors = usePickList("getReportTo", "loadReportTo", clientId);
  const queries = [grades, classes, superiors];
  return {
    failed: queries.find((query) => query.error),
    isLoaded: queries.every((query) => query.data),
    /** The user types, which are the login types too. */
    grades: byLabel(grades.options),
    classes: classes.options,
    superiors: superiors.options,
  };
}
export type PickLists = ReturnType<typeof usePickLists>;

/** Where there is one superior alone, nobody has to choose. */
export const onlySuperior = ({ superiors }: Pick<PickLists, "superiors">) =>
  superiors.length === 1 ? superiors.map(({ value }) => value) : [];

const joined = (offered: Option[], own: Option[]) => [
  ...offered,
  ...own.filter(({ value }) => value && !labelOf(offered, value)),
];

/** Adds what is not offered and may stay all the same: inactive departments and superiors, and being a stakeholder. */
export const listsFor = (lists: PickLists, record: PersonRecord): PickLists => ({
  ...lists,
  grades: joined(lists.grades, [{ value: typeOf(record), label: typeName(record) }]),
  classes: joined(lists.classes, [{ value: record.classId, label: record.className }]),
  superiors: joined(lists.superiors, keyedOptions(record.superiors)),
});
