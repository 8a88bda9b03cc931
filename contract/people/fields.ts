import { Type } from "@sinclair/typebox";

export const AnyText = Type.String();
/** Ids joined by "," or "~". */
export const IdList = (maxLength = 5000) => Type.String({ maxLength, pattern: "^[0-9,~ -]*$" });

/** The administrator's view always holds the user list; a manager has it as a menu entry, which can be taken away. */
export const managesPeople = ["admin", { pages: ["poi"] }] as const;
