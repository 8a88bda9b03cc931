import type { people } from "../../contract/people";
import type { ServiceSubject } from "../core/subject";
import { completeDemoPeople } from "./demo";
import { personHandlers } from "./endpoints";
import { helpDeskHandlers } from "./help-desk";
import { roleHandlers } from "./roles";

export const subject: ServiceSubject<typeof people> = {
  handlers: {
    restConfigurationWsUrl: personHandlers,
    restAdminWsUrl: { ...helpDeskHandlers, ...roleHandlers },
  },
  demo: completeDemoPeople,
};
