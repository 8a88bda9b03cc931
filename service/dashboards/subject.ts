/*
 * Joins the dashboard handlers to the three service names of their contract, and adds the routes
 * and demo data that go with them.
 */
import type { dashboards } from "../../contract/dashboards";
import type { ServiceSubject } from "../requests/subject";
import { chartHandlers } from "./charts";
import { configurationHandlers } from "./configuration";
import { addDashboardDemo } from "./demo";
import { servePanelFiles } from "./panel-files";
import { reportHandlers, serveCustomReports } from "./reports/endpoints";

export const subject: ServiceSubject<typeof dashboards> = {
  handlers: {
    restConfigureTitleWsUrl: configurationHandlers,
    restChartWsUrl: chartHandlers,
    restReportWsUrl: reportHandlers,
  },
  async routes(app, service) {
    // Awaited, so the custom reports are registered only after the panel files.
    await servePanelFiles(app, service);
    serveCustomReports(app, service);
  },
  demo: addDashboardDemo,
};
