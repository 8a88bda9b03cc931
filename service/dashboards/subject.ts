import type { dashboards } from "../../contract/dashboards";
import type { ServiceSubject } from "../core/subject";
import { configurationHandlers } from "./configuration";
import { servePanelFiles } from "./panel-files";

export const subject: ServiceSubject<typeof dashboards> = {
  handlers: { restConfigureTitleWsUrl: configurationHandlers },
  routes: servePanelFiles,
};
