import { and, eq, inArray, or, sql } from "drizzle-orm";
import type { Db } from "../core/database";
import { screenTexts } from "../core/screen-texts";
import { type ConcernStatus, concernMove } from "../tables/concerns";

/** The reason in the log when the reporter asks for a higher level. */
export const escalated = "escalated";
/** When responders take up again what its reporter knows to be settled. */
export const reopened = "reopened";
/** When they take a mistake back before its reporter has learned of it. */
export const takenBack = "no junk";

/** What happened to a concern and is told to its reporter, though nobody wrote anything. */
export type ConcernEvent = "escalated" | "reopened" | "Junk" | "Closed";

const settled: ConcernStatus[] = ["Closed", "Junk"];

/** The entry after it, if any. */
const nextReason = sql`(select later.reason from ${concernMove} later
  where later.concern_id = ${concernMove.concernId} and later.id > ${concernMove.id} order by later.id limit 1)`;

const isReopening = and(eq(concernMove.reason, reopened), inArray(concernMove.from, settled));

/** That a concern is settled is told until responders take it up again. */
const isStillSettled = and(
  inArray(concernMove.to, settled),
  sql`coalesce(${nextReason}, ${escalated}) = ${escalated}`,
);

/**
 * Which moves are told: in the list, by the mark of unread messages, and in the conversation, which leaves some of them out
 * for each side.
 */
export const isTold = or(eq(concernMove.reason, escalated), isReopening, isStillSettled);

/** What such a move tells. */
export const toldEvent = sql<ConcernEvent>`case when ${concernMove.reason} = ${escalated} then ${escalated}
  when ${isReopening} then ${reopened} else ${concernMove.to} end`;

export const eventTexts = (db: Db, languageId: number): Promise<Record<ConcernEvent, string>> =>
  screenTexts(db, languageId, {
    escalated: ["event_escalated", "A higher level was asked for."],
    reopened: ["event_reopened", "This report is being worked on again."],
    Junk: ["event_setAside", "This report was set aside, and nobody is working on it."],
    Closed: ["event_closed", "This report is closed."],
  });
