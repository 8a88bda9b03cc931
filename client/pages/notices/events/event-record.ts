/*
 * Converts events between the listed row, the editor's form values and the save request. In the
 * form, ids are strings in arrays, the percentage is text as typed, and the flag for isClamoro is
 * a boolean; rows and requests use joined strings, numbers and "Y" or "N". Rows enter through
 * valuesOf, and saveRequest turns values back. An eventId of 0 marks an event that is not stored
 * yet, and saving depends on that.
 */
import type { ListedEvent } from "../../../../contract/notices/events";

export type PickListName =
  | "riskId"
  | "selCustomerGroup"
  | "selRule"
  | "excludeRule"
  | "selResolutions"
  | "escalationHeaderId"
  | "emailTemplates"
  | "surveyList";
/** The chosen ids. A list of one choice holds one or none. */
export type Picks = Record<PickListName, string[]>;

/**
 * A function and not a constant, so each new event gets pick arrays of its own.
 */
export const newEvent = () => ({
  eventId: 0,
  eventNotificationId: 0,
  eventMappingId: "",
  alertTypeId: "1",
  criteriaOperator: "=",
  active: "Y",
  eventName: "",
  reachoutPercentage: "100",
  message: "",
  message2: "",
  message3: "",
  isClamoro: false,
  picks: picksOf({}),
});
export type EventValues = ReturnType<typeof newEvent>;

/**
 * One id fills all three fields: 12 gives 12, 12 and the text "12".
 */
export const idsOf = (eventId: number) => ({
  eventId,
  eventNotificationId: eventId,
  eventMappingId: String(eventId),
});

/**
 * Missing and empty input both give no ids. Splitting an empty string directly would give one
 * empty id.
 */
export const splitIds = (joined: string | null | undefined) => (joined ? joined.split(",") : []);

/** Stands for the first row of a list that may not have arrived yet. */
export const firstRow = "first";

/** Until the editor is reset or opens an event, each list of one choice shows its first row. */
export function startingEvent(): EventValues {
  // Only lists of one choice get the placeholder; lists of several start empty. It has to be
  // resolved before saving, because it is no number.
  const firstRows = { riskId: [firstRow], escalationHeaderId: [firstRow], emailTemplates: [firstRow] };
  return { ...newEvent(), picks: { ...picksOf({}), ...firstRows } };
}

/**
 * For lists of one choice, null, 0 and negative ids all mean that nothing is chosen: 5 becomes
 * ["5"], while -1 becomes an empty array.
 */
function picksOf(event: Partial<ListedEvent>): Picks {
  const one = (id?: number | null) => (id && id > 0 ? [String(id)] : []);
  return {
    riskId: one(event.riskId),
    selCustomerGroup: splitIds(event.customerGroupId),
    selRule: splitIds(event.ruleIds),
    excludeRule: splitIds(event.excludeRuleIds),
    selResolutions: splitIds(event.resolutions),
    escalationHeaderId: one(event.escalationHeaderId),
    emailTemplates: one(event.emailTemplateId),
    surveyList: splitIds(event.surveyListId),
  };
}

/**
 * The fields after the spread must stay after it, since they replace the row's number and "Y" or
 * "N" with the types the form uses. The row's other fields are carried along.
 */
export const valuesOf = (event: ListedEvent): EventValues => ({
  ...event,
  reachoutPercentage: String(event.reachoutPercentage),
  isClamoro: event.isClamoro === "Y",
  picks: picksOf(event),
});

/** An empty field means everybody. NaN where it is no number from 0 to 100. */
export function readPercentage(typed: string): number {
  // Blank input has to be caught here, because the pattern below needs at least one digit.
  if (typed.trim() === "") return 100;
  // The pattern accepts "12.5", "7." and ".5" with spaces around them. It rejects "-1" and "1e2",
  // which Number alone would accept; "100.5" matches but exceeds the limit and gives NaN.
  return /^\s*(\d+\.?\d*|\.\d+)\s*$/.test(typed) && Number(typed) <= 100 ? Number(typed) : Number.NaN;
}

type Context = Record<"userId" | "clientId" | "projectId", number>;

/** In the order of their lists. */
const joined = (ids: string[]) => [...ids].sort((a, b) => Number(a) - Number(b)).join(",");

/**
 * Shapes one set of values for the request. Joined ids are sorted as numbers, so "10" and "2" go
 * out as "2,10" in whatever order they were picked. The type has to be chosen beforehand, as an
 * empty riskId would become NaN; validateEvent sees to that.
 */
function sentFields(values: EventValues, context: Context) {
  const { picks } = values;
  const { userId, clientId, projectId } = context;
  // An empty choice is sent as null, not as 0.
  const one = ([id]: string[]) => (id ? Number(id) : null);
  const eventNotification = {
    clientId,
    userId,
    eventId: values.eventId,
    eventNotificationId: values.eventNotificationId,
    eventGroup: joined(picks.selCustomerGroup),
    eventName: values.eventName,
    escalationHeaderId: one(picks.escalationHeaderId),
    message: encodeURIComponent(values.message),
    resolutions: joined(picks.selResolutions),
    active: values.active,
    eventMappingId: values.eventMappingId,
    customerGroup: joined(picks.selCustomerGroup),
    riskId: Number(picks.riskId[0]),
    alertTypeId: values.alertTypeId,
    criteriaOperator: values.criteriaOperator,
    criteriaValue: 1,
    message2: encodeURIComponent(values.message2),
    message3: encodeURIComponent(values.message3),
    surveyListId: joined(picks.surveyList),
    ruleIds: joined(picks.selRule),
    reachoutPercentage: readPercentage(values.reachoutPercentage),
    projectId,
  };
  const extras = {
    excludeRuleIds: joined(picks.excludeRule),
    emailTemplateId: one(picks.emailTemplates),
    isClamoro: values.isClamoro ? ("Y" as const) : ("N" as const),
  };
  return { eventNotification, extras };
}

/**
 * For a stored event, the values from before the edit are sent too, shaped by the same function,
 * so both sets have equal fields and id order. A new event has no earlier state and sends
 * undefined.
 */
export const saveRequest = (values: EventValues, before: EventValues, context: Context) => ({
  ...context,
  ...sentFields(values, context),
  loaded: values.eventId ? sentFields(before, context) : undefined,
});
