import { sql } from "drizzle-orm";
import {
  boolean,
  date,
  type ExtraConfigColumn,
  index,
  integer,
  pgSequence,
  pgTable,
  primaryKey,
  text,
} from "drizzle-orm/pg-core";
import { client, project } from "./clients";
import { beyondAscii, createdAt, folded, foldedCopy, id, moment, owned, pairsIndex } from "./columns";
import { attachment } from "./files";
import { category, incidentLocation, reportAction } from "./lookup-lists";
import { account } from "./people";

/** Concerns and notices share one id sequence, because the reporter's inbox lists both. */
export const threadId = pgSequence("thread_id", { startWith: 1000 });
const thread = () => integer().primaryKey().default(sql`nextval('thread_id')`);

/** The database's clock: those of several processes differ. */
export const now = sql<Date>`clock_timestamp()`;

export type ConcernStatus = "New" | "Pending" | "Closed" | "Junk";

/** Not the start of its transaction, which may have waited for others: the order of a conversation goes by it. */
const writtenAt = () => moment().notNull().default(now);

/**
 * The sort order of the responders' lists. Nulls first matches a plain "desc"; the category is included so that
 * filtering by type needs only the index.
 */
const listOrder = (t: Record<"status" | "reporterActedAt" | "id" | "categoryId", ExtraConfigColumn>) =>
  [t.status, t.reporterActedAt.desc().nullsFirst(), t.id.desc().nullsFirst(), t.categoryId] as const;

export const concern = pgTable(
  "concern",
  {
    id: thread(),
    clientId: owned(() => client.id),
    projectId: owned(() => project.id),
    reporterId: owned(() => account.id),
    /** Responders must never learn who the reporter is. */
    anonymous: boolean().notNull(),
    categoryId: owned(() => category.id),
    locationId: owned(() => incidentLocation.id),
    text: text().notNull(),
    searchText: text()
      .notNull()
      .generatedAlwaysAs(folded(sql.raw("text"))),
    attachmentId: integer().references(() => attachment.id),
    latitude: text(),
    longitude: text(),
    languageId: integer().notNull(),
    status: text().$type<ConcernStatus>().notNull().default("New"),
    statusChangedAt: moment().notNull().defaultNow(),
    /** False once the reporter has removed it from the own inbox; responders still see it. */
    inReporterInbox: boolean().notNull().default(true),
    /** A responder has asked, so the reporter may answer. */
    reporterMayAnswer: boolean().notNull().default(false),
    readByReporter: boolean().notNull().default(true),
    readByResponder: boolean().notNull().default(false),
    /** When the reporter last opened the conversation: what is newer is unread. */
    reporterReadAt: moment(),
    /** The latest escalation. Only an entry written after it can be escalated again. */
    escalatedAt: moment(),
    /**
     * Raised by triggers/concern-version.ts with everything that changes what people decide on: entries, responses,
     * edits, deletions, escalations and the status.
     */
    version: integer().notNull().default(1),
    /**
     * Raised by what is written, edited, deleted or escalated after the report itself, and not by a change of status.
     * What a responder has not read yet is later than the own `concernReading`.
     */
    news: integer().notNull().default(0),
    createdAt: createdAt(),
    /** The time of the latest entry, response or event; orders the reporter's inbox. */
    lastEntryAt: moment().notNull().defaultNow(),
    /** When the reporter last reported, answered or escalated: orders the responders' lists, so that no answer is missed. */
    reporterActedAt: moment().notNull().defaultNow(),
  },
  (t) => [
    index("concern_worklist").on(t.projectId, ...listOrder(t)),
    index("concern_worklist_whole").on(t.clientId, ...listOrder(t)),
    // What managers are asked from projects that are not in their own inbox.
    index("concern_escalated")
      .on(t.projectId, ...listOrder(t))
      .where(sql`escalated_at is not null`),
    index("concern_words").using("gin", t.searchText.op("gin_trgm_ops")),
    // For words of two signs, such as 残業: in all other texts there is nothing to index.
    pairsIndex("concern_pairs", beyondAscii(t.searchText)),
    // For searches by day, and for the figures of a period.
    index("concern_created").on(t.projectId, t.createdAt),
    // For the map.
    index("concern_located").on(t.projectId).where(sql`latitude is not null and not anonymous`),
    // For searches that match a category or location name.
    index().on(t.categoryId),
    index().on(t.locationId),
    index("concern_reporter").on(t.reporterId, t.lastEntryAt.desc()),
    index().on(t.attachmentId),
  ],
);

export type Concern = typeof concern.$inferSelect;

/** How far each responder has read a concern: its `news` of then. */
export const concernReading = pgTable(
  "concern_reading",
  {
    accountId: owned(() => account.id),
    concernId: owned(() => concern.id),
    news: integer().notNull(),
  },
  (t) => [primaryKey({ columns: [t.accountId, t.concernId] }), index().on(t.concernId)],
);

/** What was said after the report itself. */
export const concernEntry = pgTable(
  "concern_entry",
  {
    id: id(),
    concernId: owned(() => concern.id),
    side: text().$type<"reporter" | "responder">().notNull(),
    authorId: owned(() => account.id),
    text: text().notNull(),
    searchText: foldedCopy("text"),
    attachmentId: integer().references(() => attachment.id),
    createdAt: writtenAt(),
  },
  (t) => [index().on(t.concernId, t.id), index().on(t.attachmentId)],
);

/** What a manager did about it: the response actions of the case, which the reporter reads in the conversation. */
export const concernResponse = pgTable(
  "concern_response",
  {
    id: id(),
    concernId: owned(() => concern.id),
    actionId: owned(() => reportAction.id),
    comment: text().notNull(),
    searchComment: foldedCopy("comment"),
    /** False for comments from the time when reporters did not read them. Only an edit shows such a comment to them. */
    commentShared: boolean().notNull().default(true),
    byId: owned(() => account.id),
    createdAt: writtenAt(),
    updatedById: integer().references(() => account.id),
    updatedAt: moment(),
    closedConcern: boolean().notNull().default(false),
    deletedAt: moment(),
  },
  (t) => [index().on(t.concernId), index().on(t.actionId)],
);

export const concernMove = pgTable(
  "concern_move",
  {
    id: id(),
    concernId: owned(() => concern.id),
    from: text().$type<ConcernStatus>().notNull(),
    to: text().$type<ConcernStatus>().notNull(),
    reason: text().notNull(),
    comment: text().notNull().default(""),
    byId: owned(() => account.id),
    at: writtenAt(),
  },
  (t) => [index().on(t.concernId)],
);

/** A message from the organisation to chosen people. */
export const notice = pgTable("notice", {
  id: thread(),
  clientId: owned(() => client.id),
  title: text().notNull(),
  searchTitle: foldedCopy("title"),
  text: text().notNull(),
  searchText: foldedCopy("text"),
  createdAt: createdAt(),
});

export const noticeRecipient = pgTable(
  "notice_recipient",
  {
    noticeId: owned(() => notice.id),
    accountId: owned(() => account.id),
    readAt: moment(),
  },
  (t) => [primaryKey({ columns: [t.accountId, t.noticeId] }), index().on(t.noticeId)],
);

/** Shown after a concern was sent, on the days that it covers. */
export const holidayNotice = pgTable(
  "holiday_notice",
  {
    id: id(),
    projectId: owned(() => project.id),
    startDate: date().notNull(),
    endDate: date().notNull(),
    message: text().notNull(),
    active: boolean().notNull().default(true),
  },
  (t) => [index().on(t.projectId)],
);
