/*
 * Builds the cases for saving event notices, options, message trees, escalation steps and holiday
 * notices. In each case, load reads what is stored through who.call and reshapes it into the body
 * that the save endpoint takes. From such a body, theirs and own each derive a new one with a
 * change of their own, leaving the body they got untouched. Where both touch one field, they alter
 * different entries of its list.
 */
import { single } from "../../core/database";
import { demoEventId } from "../../notices/demo";
import { demoRules } from "../../rules/shared";
import { formCase } from "./form-case";

const here = { userId: 0, clientId: -1, projectId: 21 };
const ofEvent = { ...here, eventId: demoEventId };
/**
 * Appends to a comma-joined list: "3" and 7 give "3,7". An empty list gives ",7", with the comma
 * in front.
 */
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
      // The listing and the save body differ in shape: customerGroupId goes back as eventGroup,
      // ruleIds may be null, and the two names are left out because the body has no place for them
      // here.
      const { ruleIds, customerGroupId: eventGroup, riskName, escHeaderName, ...event } = found;
      const { resolutionNames, excludeRuleIds, emailTemplateId, isClamoro, ...shown } = event;
      // Spread after the listed fields, so these blanks win over values of the same name.
      const derived = { customerGroup: "", inactiveRules: "" };
      return {
        ...here,
        eventNotification: { ...here, ...shown, ...derived, eventGroup, ruleIds: ruleIds ?? "" },
        extras: { excludeRuleIds, emailTemplateId, isClamoro },
      };
    },
    // Adds a rule to the list instead of replacing it, as own does with another rule, so ruleIds
    // is changed on both sides. A body without extras keeps them undefined.
    theirs: ({ eventNotification: event, ...body }) => ({
      ...body,
      eventNotification: {
        ...event,
        ruleIds: added(event.ruleIds, demoRules.unevenLoad),
        message: "Our offer",
      },
      extras: body.extras && { ...body.extras, excludeRuleIds: String(demoRules.doNotContact) },
    }),
    own: ({ eventNotification: event, extras, ...body }) => ({
      ...body,
      eventNotification: {
        ...event,
        ruleIds: added(event.ruleIds, demoRules.paidLess),
        eventName: "Offer",
        riskId: 1006,
        escalationHeaderId: 52,
        resolutions: "1002",
        reachoutPercentage: 50,
        criteriaValue: 2,
        eventGroup: "1005",
      },
      extras: extras && { ...extras, emailTemplateId: 51 },
    }),
  }),
  formCase("restEventNotifyWsUrl", "saveIvrOptionForEvent", {
    async load(who) {
      const { ivrOption = [] } = await who.call("restEventNotifyWsUrl", "getIvrOptionsForEvent", ofEvent);
      // Takes the last option. The event id comes after the spread, so it holds whatever the row
      // says.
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
      const offer = single(single(tree.responseOptionsTree ?? []).children);
      // Looks for the parent of option 56 in the offer and its direct children, no deeper. The
      // option edited is that parent's last child, which need not be 56 itself.
      const parent = [offer, ...offer.children].find(({ children }) => children.some(({ id }) => id === 56));
      const { id, text, attributes } = single(parent?.children.slice(-1) ?? []);
      return {
        ...ofEvent,
        smsOptionId: id,
        smsOptionText: text,
        parentId: parent?.id ?? 0,
        eventName: "",
        smsBody: attributes.body,
        postfixMessage: attributes.postfixMessage,
      };
    },
    theirs: (body) => ({ ...body, smsBody: "Reply 1, or 2 for a call." }),
    own: (body) => ({ ...body, parentId: 55 }),
  }),
  formCase("restConfigurationWsUrl", "saveEscalationDetail", {
    async load(who) {
      const all = { ...here, active: "-1" };
      const { escalationDetails = [] } = await who.call(
        "restConfigurationWsUrl",
        "getEscalationDetailList",
        all,
      );
      // Leaves out the first entry of the list. What remains in steps are the comma-joined lists,
      // and contactMethodId is sent under the name contactMethodName.
      const { headerId, headerName, active, contactMethodId, ...steps } = single(escalationDetails.slice(1));
      return {
        ...here,
        escalationHeader: { headerId, headerName, active },
        escalationDetail: { contactMethodName: contactMethodId, ...steps },
      };
    },
    // The last of three steps, and the first.
    theirs: (body) => ({ ...body, escalationDetail: { ...body.escalationDetail, maxAttempts: "1,2,9" } }),
    // Changes the first step in each list: an order of "1,2,3" becomes "4,2,3". A list that starts
    // with another digit stays as it is. Only these four lists are sent, since steps is not
    // spread.
    own: ({ escalationDetail: steps, ...body }) => ({
      ...body,
      escalationDetail: {
        order: steps.order.replace(/^1/, "4"),
        maxAttempts: steps.maxAttempts.replace(/^1/, "5"),
        intervalDays: steps.intervalDays.replace(/^0/, "6"),
        contactMethodName: steps.contactMethodName.replace(/^1/, "2"),
      },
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
    // Together with the other edit this gives 01/01/2090 to 01/02/2090, which is in order
    // whichever part is the month.
    own: ({ holidayMessage, ...body }) => ({
      ...body,
      holidayMessage: { ...holidayMessage, holidayStartDate: "01/01/2090" },
    }),
  }),
];
