/*
 * Gathers the handlers of the notices area under the service roots their endpoints are called by,
 * together with the link routes, the start-up step for templates and the demo data.
 */
import type { notices } from "../../contract/notices";
import type { ServiceSubject } from "../requests/subject";
import { alertHandlers } from "./alerts";
import { chartHandlers, linkHandlers } from "./clicks";
import { addDemoNotices } from "./demo";
import { escalationHandlers } from "./escalation";
import { eventHandlers, surveyHandlers } from "./events";
import { serveLinks } from "./links";
import { ivrHandlers, smsHandlers } from "./options";
import { companyHandlers, pushHandlers, templateMailHandlers } from "./pushes";
import { recipientHandlers, sendHandlers } from "./reach-out";
import { addBuiltInTemplates, templateHandlers } from "./templates";

/**
 * Several roots merge handler groups by spreading. Where two groups share a key the later one
 * silently wins, so handler names have to be distinct within a root, though not across roots.
 */
export const subject: ServiceSubject<typeof notices> = {
  handlers: {
    restHolidayNoticeWsUrl: alertHandlers,
    restConfigurationWsUrl: { ...escalationHandlers, ...pushHandlers, ...recipientHandlers },
    restVoxtrelWorkListWsUrl: companyHandlers,
    restAdminWsUrl: templateMailHandlers,
    restEventNotifyWsUrl: { ...eventHandlers, ...ivrHandlers },
    restClamoroWsUrl: surveyHandlers,
    restOstrelWsUrl: { ...templateHandlers, ...smsHandlers, ...sendHandlers },
    restReachoutWsUrl: linkHandlers,
    restChartWsUrl: chartHandlers,
  },
  routes: serveLinks,
  onStart: addBuiltInTemplates,
  demo: addDemoNotices,
};
