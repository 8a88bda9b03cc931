import type { clients } from "../../contract/clients";
import type { ServiceSubject } from "../core/subject";
import { clientHandlers } from "./endpoints";

export const subject: ServiceSubject<typeof clients> = { handlers: clientHandlers };
