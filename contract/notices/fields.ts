import { Id, Text } from "../endpoint";
import { maxMessageLength } from "./constants";

export const context = { userId: Id, clientId: Id, projectId: Id };
/** Percent-encoded: one character takes up to nine. */
export const EncodedText = Text(9 * maxMessageLength);
/** Ids joined by ",". */
export const IdList = Text(5000);
/** "Y" asks for the active entries, "-1" for all. */
export const ActiveFilter = Text(2);

export const administers = (...pages: string[]) => ({ pages, role: "admin" as const });
export const manages = (...pages: string[]) => ({ pages, role: "manager" as const });
