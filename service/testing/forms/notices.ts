import { single } from "../../core/database";
import { demoEventId } from "../../notices/demo";
import { demoRules } from "../../rules/shared";
import { formCase } from "./form-case";

const here = { userId: 0, clientId: -1, projectId: 21 };
const ofEvent = { ...here, eventId: demoEventId };
const added = (ids: string, id: number) => `${ids},${id}`;

export const noticeForms = [
  formCase("restEventNotifyWsUrl", "saveEventNotification", {
    async load(who) {
      const { eventNotifications = [] } = await who.call(
        "restEventNotifyWsUrl",
        "getEventNotificationList",
        here,
      );
      const found = single(eventNotifications.filter(({ eventId }) => eventId === demoEventId));
      const { ruleIds, customerGroupId: eventGroup, ...event } = found;
      const { excludeRuleIds, emailTemplateId, isClamoro, ...eventNotification } = event;
      return {
        ...here,
        eventNotification: { ...here, ...eventNotification, eventGroup, ruleIds: ruleIds ?? "" },
        extras: { excludeRuleIds, emailTemplateId, isClamoro },
      };
    },
    theirs: ({ eventNotification: event, ...body }) => ({
      ...body,
      eventNotification: {
        ...event,
        ruleIds: added(event.ruleIds, demoRules.unevenLoad),
        message: "Our offer",
      },
      extras: body.extras && { ...body.extras, excludeRuleIds: String(demoRules.doNotContact) },
    }),
    own: ({ eventNotification: event, ...body }) => ({
      ...body,
      eventNotification: { ...event, ruleIds: added(event.ruleIds, demoRules.paidLess), eventName: "Offer" },
    }),
  }),
  formCase("restEventNotifyWsUrl", "saveIvrOptionForEvent", {
    async load(who) {
      const { ivrOption = [] } = await who.call("restEventNotifyWsUrl", "getIvrOptionsForEvent", ofEvent);
      return { ...here, ivrOption: { ...single(ivrOption.slice(-1)), eventId: demoEventId } };
    },
    theirs: ({ ivrOption, ...body }) => ({ ...body, ivrOption: { ...ivrOption, resolutionName: "Call me" } }),
    own: ({ ivrOption, ...body }) => ({
      ...body,
      ivrOption: { ...ivrOption, followUp: "Y" as const, parentId: 51 },
    }),
  }),
  formCase("restOstrelWsUrl", "saveSmsReponseMappingTree", {
    async load(who) {
      const tree = await who.call("restOstrelWsUrl", "getSmsReponseMappingTree", { ...ofEvent, active: "Y" });
      const { id, text, attributes } = single(single(tree.responseOptionsTree ?? []).children);
      return {
        ...ofEvent,
        smsOptionId: id,
        smsOptionText: text,
        parentId: 0,
        eventName: "",
        smsBody: attributes.body,
        postfixMessage: attributes.postfixMessage,
      };
    },
    theirs: (body) => ({ ...body, smsBody: "Reply 1, or 2 for a call." }),
    own: (body) => ({ ...body, postfixMessage: "Thank you." }),
  }),
  formCase("restConfigurationWsUrl", "saveEscalationDetail", {
    async load(who) {
      const all = { ...here, active: "-1" };
      const { escalationDetails = [] } = await who.call(
        "restConfigurationWsUrl",
        "getEscalationDetailList",
        all,
      );
      const { headerId, headerName, active, contactMethodId, ...steps } = single(escalationDetails.slice(1));
      return {
        ...here,
        escalationHeader: { headerId, headerName, active },
        escalationDetail: { contactMethodName: contactMethodId, ...steps },
      };
    },
    // The last of three steps, and the first.
    theirs: (body) => ({ ...body, escalationDetail: { ...body.escalationDetail, maxAttempts: "1,2,9" } }),
    own: ({ escalationDetail: steps, ...body }) => ({
      ...body,
      escalationDetail: { ...steps, maxAttempts: steps.maxAttempts.replace(/^1/, "5") },
    }),
  }),
  formCase("restHolidayNoticeWsUrl", "saveOrUpdate", {
    async load(who) {
      const all = { ...here, languageId: 1, active: "-1" };
      const { holidayMessageLists = [] } = await who.call(
        "restHolidayNoticeWsUrl",
        "getHolidayMessageDetailList",
        all,
      );
      return { ...here, holidayMessage: { ...single(holidayMessageLists), createdBy: 0 } };
    },
    theirs: ({ holidayMessage, ...body }) => ({
      ...body,
      holidayMessage: { ...holidayMessage, holidayEndDate: "01/02/2090" },
    }),
    own: ({ holidayMessage, ...body }) => ({
      ...body,
      holidayMessage: { ...holidayMessage, message: "Closed" },
    }),
  }),
];
