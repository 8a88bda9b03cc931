import type { clients } from "../../contract/clients";
import type { ServiceSubject } from "../requests/subject";
import { clientHandlers } from "./endpoints";

export const subject: ServiceSubject<typeof clients> = { handlers: clientHandlers };
