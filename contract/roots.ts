/** Below the server's address: where the services and the stored pictures answer. */
export const servicesPath = "ZEdevavara/services/restapi/";
export const picturesPath = "resources/images/";
export const messagesPath = "CVoxtrelApp/messages/";

/** The phone application sends it with each request: its sessions outlast a pause. */
export const phoneHeader = "phone-application";

/** Paths of earlier editions, which some pages still call. */
export const passwordPagesPath = "Voxtrelws/services/restapi/";
export const socialReturnPath = "Vodudeze/services/restapi/";
export const earlierPaths: Record<string, string> = {
  [passwordPagesPath]: servicesPath,
  [socialReturnPath]: servicesPath,
  "VoxtrelApp/": "CVoxtrelApp/",
};

/**
 * The services' folders, by the key under which pages find their address in the session store.
 * The order is the order of writing.
 */
export const serviceRoots = {
  restAdminWsUrl: "Administration/",
  restConfigureTitleWsUrl: "ConfigurationTitle/",
  restClamoroWsUrl: "Clamoro/",
  restReachoutWsUrl: "Reachout/",
  restReportWsUrl: "Report/",
  restListenWsUrl: "orvix/Listen/",
  restVoxtrelWsUrl: "orvix/Voxtrel/",
  restHolidayNoticeWsUrl: "orvix/HolidayNotice/",
  restAccountWsUrl: "orvix/Account/",
  restConfigurationWsUrl: "orvix/Configuration/",
  restWorkListWsUrl: "orvix/WorkList/",
  restVoxtrelWorkListWsUrl: "orvix/VoxtrelWorkList/",
  restEmergencyContactDetailsWsUrl: "orvix/EmergencyContact/",
  restBqCustomerProfileWsUrl: "orvix/CustomerProfile/",
  restDtsUtilityWsUrl: "DtsUtility/",
  restTavrelListenWsUrl: "tavrel/Listen/",
  restTavrelMatrelWsUrl: "tavrel/Matrel/",
  restDrumoMatrelWsUrl: "drumo/Matrel/",
  restDrumoListenWsUrl: "drumo/Listen/",
  restTavrelReachoutWsUrl: "tavrel/Reachout/",
  restTavrelApplicantWsUrl: "tavrel/Applicant/",
  restMatrelWsUrl: "orvix/Matrel/",
  restChartWsUrl: "orvix/ChartData/",
  registrationWsUrl: "Registration/",
  restEventNotifyWsUrl: "orvix/EventNotify/",
  restOstrelWsUrl: "Ostrel/",
  /** The root itself, for services without a key of their own. */
  restWsUrl: "",
} as const;

export type ServiceRoot = keyof typeof serviceRoots;

/** From the server's root. Without a name, the service's folder. */
export const endpointPath = (root: ServiceRoot, name = "") => `/${servicesPath}${serviceRoots[root]}${name}`;
