import type { dashboards } from "../../contract/dashboards";
import type { ServiceSubject } from "../core/subject";

export const subject: ServiceSubject<typeof dashboards> = { handlers: {} };
