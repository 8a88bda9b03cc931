import { type Static, Type } from "@sinclair/typebox";
import { endpoint, Flag, formEndpoint, Id, list, maybe, nullable, Text } from "../endpoint";
import { ActiveFilter, context } from "../fields";
import { EncodedMessage, IdList } from "./fields";

const editsEvents = { pages: ["eventnotification"] } as const;
const editsMethods = { pages: ["escalation-method"] } as const;
const modified = { modifyStatus: Type.Boolean() };

const eventFields = {
  /** 0 makes a new event. */
  eventId: Id,
  eventNotificationId: Id,
  eventName: Text(200),
  riskId: Id,
  escalationHeaderId: nullable(Id),
  /** The texts for SMS, e-mail and IVR: encoded in a save, plain in the list. */
  message: EncodedMessage,
  message2: EncodedMessage,
  message3: EncodedMessage,
  resolutions: IdList,
  surveyListId: IdList,
  /** The segments: their ids in a save, their names in the list. */
  customerGroup: Text(20_000),
  reachoutPercentage: Type.Number(),
  active: Text(1),
  eventMappingId: Text(20),
  alertTypeId: Text(20),
  criteriaOperator: Text(20),
  criteriaValue: Id,
};
const extras = { excludeRuleIds: IdList, emailTemplateId: nullable(Id), isClamoro: Flag };

const listedEvent = Type.Object({
  ...eventFields,
  ...extras,
  ruleIds: nullable(IdList),
  riskName: Type.String(),
  customerGroupId: IdList,
  escHeaderName: nullable(Type.String()),
  resolutionNames: Type.String(),
  /** The names of its rules and exclude rules that are inactive, and so count for nothing. */
  inactiveRules: Type.String(),
});
export type ListedEvent = Static<typeof listedEvent>;

const sentEvent = Type.Object({ ...context, ...eventFields, eventGroup: IdList, ruleIds: IdList });

export const events = {
  getEventNotificationList: endpoint(
    { pages: ["eventnotification", "reachOut", "customreachout"] },
    { ...context, active: maybe(ActiveFilter) },
    { eventNotifications: list(listedEvent) },
  ),
  saveEventNotification: formEndpoint(
    editsEvents,
    {
      ...context,
      eventNotification: sentEvent,
      /** The choices that the record has no field for. Without them the stored ones stay. */
      extras: maybe(Type.Object(extras)),
    },
    { ...modified, eventId: Id },
  ),
  /** `active` is the present flag: the event gets the other one. */
  statusUpdateEventNotification: endpoint(
    editsEvents,
    { ...context, eventId: Id, eventNotificationId: Id, reachoutPercentage: Type.Number(), active: Flag },
    modified,
  ),
};

export const surveys = {
  createQuestionList: endpoint(editsEvents, context, {
    createQuestionList: list(Type.Object({ id: Id, name: Type.String() })),
  }),
};

/** Event 0 is the one that the caller is still entering: its options go to the next new event. */
const ofEvent = { ...context, eventId: Id };
const candidate = { resolutionId: Id, resolutionName: Text(200) };
const ivrOption = { ...candidate, followUp: Flag, parentId: Id };

export const ivrOptions = {
  getIvrOptionsForEvent: endpoint(editsEvents, ofEvent, { ivrOption: list(Type.Object(ivrOption)) }),
  getIVRResolutionOptions: endpoint(editsEvents, ofEvent, { ivrOptionList: list(Type.Object(candidate)) }),
  saveIvrOptionForEvent: formEndpoint(
    editsEvents,
    { ...context, ivrOption: Type.Object({ eventId: Id, ...ivrOption }) },
    { resolutionId: Id },
  ),
  deleteIvrOptionForEvent: endpoint(
    editsEvents,
    { ...context, ivrOption: Type.Object({ resolutionId: Id }) },
    modified,
  ),
};

export interface SmsNode {
  /** 0 for the root. */
  id: number;
  text: string;
  attributes: { body: string; postfixMessage: string };
  children: SmsNode[];
}
const ofTree = { eventId: Id, projectId: Id, clientId: Id };

export const smsOptions = {
  getSmsReponseMappingTree: endpoint(
    editsEvents,
    { ...ofTree, active: ActiveFilter },
    { responseOptionsTree: list(Type.Unsafe<SmsNode>(Type.Any())) },
  ),
  saveSmsReponseMappingTree: formEndpoint(
    editsEvents,
    {
      ...ofTree,
      smsOptionText: Text(200),
      parentId: Id,
      smsBody: EncodedMessage,
      smsOptionId: Id,
      eventName: Text(200),
      postfixMessage: EncodedMessage,
    },
    {},
  ),
  /** Also deletes all follow-ups of the named options. */
  deleteSmsReponseMappingTree: endpoint(editsEvents, { ...ofTree, smsOptionIds: IdList }, {}),
};

const header = { headerId: Id, headerName: Text(200), active: Flag };
/** Parallel lists, joined by ",": their k-th items make step k. */
const steps = { order: Text(), maxAttempts: Text(), intervalDays: Text() };

export const escalation = {
  getEscalationDetailList: endpoint(
    { pages: ["escalation-method", "eventnotification"] },
    { ...context, active: ActiveFilter },
    { escalationDetails: list(Type.Object({ ...header, ...steps, contactMethodId: Text() })) },
  ),
  getContactMethodList: endpoint(editsMethods, context, {
    contactMethods: list(Type.Object({ methodId: Id, methodCode: Type.String() })),
  }),
  saveEscalationDetail: formEndpoint(
    editsMethods,
    {
      userId: Id,
      clientId: Id,
      escalationHeader: Type.Object(header),
      /** `contactMethodName` holds ids. */
      escalationDetail: Type.Object({ ...steps, contactMethodName: Text() }),
    },
    {},
  ),
  /** `active` is the present flag: the method gets the other one. */
  statusUpdateEscalationDetail: endpoint(
    editsMethods,
    { userId: Id, clientId: Id, escalationHeaderId: Id, active: Flag },
    {},
  ),
};

export const eventTemplates = {
  getRechoutTemplates: endpoint(
    editsEvents,
    { ...context, reachoutId: Id, tFlag: Text(1) },
    { reachoutTemplates: list(Type.Object({ reachoutTemplateId: Id, reachoutTemplateName: Type.String() })) },
  ),
  getTemplateContent: endpoint(
    editsEvents,
    { ...context, templateId: Id, languageId: maybe(Id) },
    { templateContent: Type.String() },
  ),
};
