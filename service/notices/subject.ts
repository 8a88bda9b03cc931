import type { notices } from "../../contract/notices";
import type { ServiceSubject } from "../core/subject";

export const subject: ServiceSubject<typeof notices> = { handlers: {} };
