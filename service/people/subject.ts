import type { people } from "../../contract/people";
import type { ServiceSubject } from "../core/subject";

export const subject: ServiceSubject<typeof people> = { handlers: {} };
