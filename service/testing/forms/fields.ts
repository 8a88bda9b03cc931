import type { TSchema } from "@sinclair/typebox";

type Place = [...parents: string[], name: string];
type Node = Record<string, unknown>;

/** What no edit changes: where a record is, what answers derive, what only a new record has, and what nothing reads. */
const unchanged = new Set(
  `loaded overwrites attempt userId clientId projectId projectGroupId managerId languageId createdBy pageName
  id locationId departmentId categoryId actionId resolutionId eventId eventNotificationId eventMappingId headerId
  smsOptionId holidayId ruleId ruleGroupId modelId modelDetailId subjectActionId synonymId customerGroupId poiId roleId titleId
  locationText departmentText categoryText actionText isSubject parentSynonym titleCode clientName managerName
  eventName customerGroup modelFilePath srcPath targetPath imageFileName titleFile imageData password
  age userName accountNumber emailChange employeeCodeChange socialMediaType parentConcent poiImage imageUpload
  surveyListId loginTypeId isSamePerson isAdmin emailId dataSource targetDataSource targetFieldNames targetFieldRows`.split(
    /\s+/,
  ),
);

/** The fields of a form that its contract names, without those above. Of a list of records it takes the first. */
export function fieldsOf(schema: TSchema, place: string[] = []): Place[] {
  const { properties, items } = schema;
  if (items?.properties) return fieldsOf(items, [...place, "0"]);
  if (!properties) return [place as Place];
  return Object.keys(properties)
    .filter((name) => !unchanged.has(name))
    .flatMap((name) => fieldsOf(properties[name], [...place, name]));
}

export const valueAt = (record: unknown, place: Place) =>
  place.reduce((node, name) => (node as Node | undefined)?.[name], record);

const otherValue = (value: unknown) =>
  typeof value === "boolean" ? !value : value === "Y" ? "N" : value === "N" ? "Y" : "Changed";

/** The record with another flag or text in each of these fields. */
export function changedIn<Record>(record: Record, places: Place[]): Record {
  const changed = structuredClone(record);
  for (const place of places) {
    const parent = valueAt(changed, place.slice(0, -1) as unknown as Place) as Node;
    const name = place.at(-1) as string;
    parent[name] = otherValue(parent[name]);
  }
  return changed;
}
