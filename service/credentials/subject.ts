import type { credentials } from "../../contract/credentials";
import type { ServiceSubject } from "../core/subject";

export const subject: ServiceSubject<typeof credentials> = { handlers: {} };
