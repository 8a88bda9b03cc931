import type { customers } from "../../contract/customers";
import type { ServiceSubject } from "../core/subject";

export const subject: ServiceSubject<typeof customers> = { handlers: {} };
