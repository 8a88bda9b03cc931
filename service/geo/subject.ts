import type { geo } from "../../contract/geo";
import type { ServiceSubject } from "../core/subject";

export const subject: ServiceSubject<typeof geo> = { handlers: {} };
