/*
 * Ties the handlers of the case inbox to its contract, so that the compiler compares the two.
 */
import type { caseInbox } from "../../contract/case-inbox";
import type { ServiceSubject } from "../requests/subject";
import { caseInboxHandlers } from "./endpoints";

export const subject: ServiceSubject<typeof caseInbox> = { handlers: caseInboxHandlers };
