import type { lookupLists } from "../../contract/lookup-lists";
import type { ServiceSubject } from "../core/subject";
import { lookupListHandlers } from "./endpoints";

export const subject: ServiceSubject<typeof lookupLists> = { handlers: lookupListHandlers };
