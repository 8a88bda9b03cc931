import { type Static, Type } from "@sinclair/typebox";
import { configurePage, graphWiseData } from "./dashboards";
import { endpoint, Flag, formEndpoint, Id, list, maybe, Text } from "./endpoint";
import { ActiveFilter, context, contextWithLanguage, rowRange } from "./fields";
import { maxMessageLength } from "./notices/constants";
import { escalation, events, eventTemplates, ivrOptions, smsOptions, surveys } from "./notices/events";
import { EncodedMessage, EncodedSubject, IdList } from "./notices/fields";

const editsAlerts = { pages: ["holiday-message"] } as const;
const alert = {
  holidayId: Id,
  /** MM/DD/YYYY, in every language. */
  holidayStartDate: Text(20),
  holidayEndDate: Text(20),
  active: Flag,
  message: Text(maxMessageLength),
  projectId: Id,
  languageId: Id,
};
const sentAlert = Type.Object({ ...alert, createdBy: Id });
const listedAlert = Type.Object({ ...alert, projectName: Type.String(), languageName: Type.String() });
export type ListedAlert = Static<typeof listedAlert>;

/** Both changes answer 204 where the days overlap those of another active alert of the project. */
export const alerts = {
  getHolidayMessageDetailList: endpoint(
    editsAlerts,
    { userId: Id, languageId: Id, projectId: Id, active: ActiveFilter },
    { holidayMessageLists: list(listedAlert) },
  ),
  saveOrUpdate: formEndpoint(editsAlerts, { userId: Id, clientId: Id, holidayMessage: sentAlert }, {}),
  /** `active` is the new flag. */
  changeStatus: endpoint(
    editsAlerts,
    { userId: Id, clientId: Id, holidayMessage: Type.Object({ holidayId: Id, active: Flag }) },
    {},
  ),
};

const composes = { pages: ["pushnotification", "reachoutNotification"], role: "manager" } as const;
/** "-1" does not restrict gender, departments or user types. Without a project it is nobody. */
const audience = Type.Object({
  projectIDS: IdList,
  gender: Type.Union([Type.Literal("M"), Type.Literal("F"), Type.Literal("-1")]),
  classIds: IdList,
  gradeIds: IdList,
  clientId: Id,
});
export type Audience = Static<typeof audience>;
const composed = {
  pushmessage: EncodedMessage,
  pushmessagesubject: EncodedSubject,
  userId: Id,
  ...audience.properties,
};

export const pushes = {
  /** 201 when the inbox is empty. */
  loadNotificationsByUserId: endpoint("signedIn", contextWithLanguage, {
    pushnotificationdetails: list(
      Type.Object({
        userloid: Id,
        subject: Type.String(),
        message: Type.String(),
        repldate: Type.String(),
        readstatus: Flag,
      }),
    ),
  }),
  markAllReadNotificationsByUserId: endpoint("signedIn", contextWithLanguage, {}),
  loadMobileDeviceCount: endpoint(composes, audience.properties, {
    /** Without the phones that registered this month: a rising number would tell when somebody first opens the application. */
    iosCount: Id,
    androidCount: Id,
    userCount: Id,
  }),
  savePushMessagelog: endpoint(composes, composed, {}),
};

export const companies = {
  loadVoxtrelSchoolList: endpoint(composes, context, {
    schoolList: list(Type.Object({ projectId: Id, projectName: Type.String() })),
  }),
};

/** How many people a message went to, and how many of the recipients got nothing. */
const delivered = {
  sent: Type.Integer(),
  /** In how many days the last one goes out: an organisation that is not released sends few a day. */
  daysToWait: Type.Integer(),
  /** They have no address for the contact method. */
  withoutAddress: Type.Integer(),
};

const mailsTemplates = { pages: ["reachoutNotification"] } as const;
/** The templates that exist in a language. */
const templateList = endpoint(
  mailsTemplates,
  { userId: Id, langId: Id },
  {
    notificationTemplate: list(
      Type.Object({
        id: Id,
        tempName: Type.String(),
        languageWiseTemplate: Type.Record(Type.String(), Type.String()),
      }),
    ),
  },
);
export const templateMails = {
  getUserWiseTemplates: templateList,
  getLanguageWiseTemplateList: templateList,
  sendReachOut: endpoint(mailsTemplates, { ...composed, templateId: Id, languageId: Id }, delivered),
};

const method = { contactMethodId: Id, contactMethodType: Text(20) };
export const sends = {
  sendNotificationsToAllPOIs: endpoint(
    { pages: ["reachOut", "customreachout"] },
    {
      eventNotificationID: Id,
      applyBusinessLogic: Text(1),
      ...method,
      isMMSBasedNotification: Type.Boolean(),
      /** Never used: links lead to the service's own address. */
      projectUrl: Text(),
      isProcessSchedule: Type.Boolean(),
      isCustomMessage: Type.Boolean(),
      customMessage: EncodedMessage,
      languageId: maybe(Id),
    },
    delivered,
  ),
  sendNotificationToPOI: endpoint(
    { pages: ["customreachout"] },
    {
      ...context,
      messageText: EncodedMessage,
      ...method,
      notificationType: Text(20),
      /** The ids of person records, joined by ",". */
      recipientsAddress: Text(600_000),
    },
    delivered,
  ),
};

export const recipients = {
  getPoiList: endpoint(
    { pages: ["customreachout"] },
    { ...context, ...rowRange },
    {
      poi: list(
        Type.Object({
          poiId: Id,
          firstName: Type.String(),
          lastName: Type.String(),
          active: Flag,
          /** Empty for members. */
          outsider: Type.Union([Type.Literal("customer"), Type.Literal("stakeholder"), Type.Literal("")]),
          /** Where the name occurs more than once: the login name, or a customer's account number. */
          mark: Type.String(),
        }),
      ),
    },
  ),
};

export const links = {
  /** The links that the project has sent, the latest first. */
  getURLListData: endpoint({ pages: ["reachOut"] }, context, {
    urlList: list(Type.Object({ stringKey: Type.String(), value: Type.String() })),
  }),
};

export const clickCharts = {
  loadReachoutGraphs: endpoint(
    { pages: ["reachOut"] },
    {
      ...context,
      projectGroupId: Id,
      month: Type.Integer({ minimum: 1, maximum: 12 }),
      year: Type.Integer({ minimum: 1900, maximum: 9998 }),
      text: Type.Union([Type.Literal("PLATFORMS"), Type.Literal("REFERRERS")]),
      /** A link's `stringKey`; empty for the first of the list. */
      url: Text(50),
    },
    { graphWiseData, pageTitleConfiguration: list(configurePage) },
  ),
};

export const notices = {
  restHolidayNoticeWsUrl: alerts,
  restConfigurationWsUrl: { ...escalation, ...pushes, ...recipients },
  restVoxtrelWorkListWsUrl: companies,
  restAdminWsUrl: templateMails,
  restEventNotifyWsUrl: { ...events, ...ivrOptions },
  restClamoroWsUrl: surveys,
  restOstrelWsUrl: { ...eventTemplates, ...smsOptions, ...sends },
  restReachoutWsUrl: links,
  restChartWsUrl: clickCharts,
};
