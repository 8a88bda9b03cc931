/*
 * Ties the handlers, file routes, spreadsheet templates and demo data for people into the one
 * object that describes this subject.
 */
import type { people } from "../../contract/people";
import type { ServiceSubject } from "../requests/subject";
import { serveClientFiles } from "./client-files";
import { addDemoPeople } from "./demo";
import { personHandlers } from "./endpoints";
import { helpDeskHandlers } from "./help-desk";
import { memberSheet } from "./import/columns";
import { resultHandlers, uploadHandlers } from "./import/endpoints";
import { roleHandlers } from "./roles";

/**
 * Three sets are spread into `restAdminWsUrl`, so their handler names must differ: a later set
 * would replace an equal name.
 */
export const subject: ServiceSubject<typeof people> = {
  handlers: {
    restConfigurationWsUrl: personHandlers,
    restAdminWsUrl: { ...helpDeskHandlers, ...roleHandlers, ...uploadHandlers },
    restDtsUtilityWsUrl: resultHandlers,
  },
  templates: { "User_SelfRegistration.xlsx": memberSheet, "Employee_Data.xlsx": memberSheet },
  routes: serveClientFiles,
  demo: addDemoPeople,
};
