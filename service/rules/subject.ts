import type { rules } from "../../contract/rules";
import type { ServiceSubject } from "../core/subject";

export const subject: ServiceSubject<typeof rules> = { handlers: {} };
