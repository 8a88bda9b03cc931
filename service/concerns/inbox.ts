/*
 * Builds the reporter's inbox by bringing concerns and notices into one row shape. Both kinds
 * carry the moment and the time zone they need until the list is sorted; then these two are
 * dropped in favour of a formatted date. The wording of events is loaded once and used for all
 * concerns.
 */
import type { InboxRow } from "../../contract/concerns";
import type { Db } from "../core/database";
import { shownMoment } from "../core/dates";
import { flag } from "../core/text";
import type { Caller } from "../requests/caller";
import { type ConcernEvent, eventTexts } from "./events";
import { inboxConcerns, inboxNotices } from "./inbox-queries";
import * as queries from "./queries";

/** What was said or has happened last. Of a closed report, that is the closing and the response that has closed it. */
function latestOf({ latestEvent, latestText }: Latest, events: Record<ConcernEvent, string>) {
  // No event means that something was said after the last one, or that none ever happened.
  if (!latestEvent) return latestText;
  // Closing keeps the outcome beside it: "This report is closed." and "Called: Done" become one
  // line, and the trim removes the blank left by an empty text. Other events replace the text
  // altogether.
  return latestEvent === "Closed" ? `${events.Closed} ${latestText}`.trim() : events[latestEvent];
}
type Latest = { latestEvent: ConcernEvent | null; latestText: string };

/** The caller's own concerns and notices in one list, the latest first. */
export async function reporterInbox(
  db: Db,
  caller: Caller,
  languageId: number,
  words: string,
): Promise<InboxRow[]> {
  // Used for the notices only; each concern brings the time zone of its own project.
  const { timeZone } = await queries.projectById(db, caller.projectId);
  const events = await eventTexts(db, languageId);
  const concerns = (await inboxConcerns(db, caller.userId, languageId, words)).map(
    ({ concern, ...shown }) => ({
      at: concern.lastEntryAt,
      timeZone: shown.timeZone,
      voxtrelId: concern.id,
      ispushnotification: flag(false),
      categoryName: shown.categoryName,
      incidentLocationName: shown.locationName,
      lastCommentOnStudentInbox: latestOf(shown, events),
      readByStudent: flag(concern.readByReporter),
      wlStatus: concern.status,
      noMessage: flag(concern.reporterMayAnswer),
      isAnonymous: concern.anonymous,
    }),
  );
  // A notice fills the fields of a concern: its title stands as the category, the location is
  // empty, and there is no status.
  const notices = (await inboxNotices(db, caller.userId, words)).map(({ notice, readAt }) => ({
    at: notice.createdAt,
    timeZone,
    voxtrelId: notice.id,
    ispushnotification: flag(true),
    categoryName: notice.title,
    incidentLocationName: "",
    lastCommentOnStudentInbox: notice.text,
    readByStudent: flag(readAt !== null),
    noMessage: flag(false),
    isAnonymous: false,
  }));
  // Sorted by the moment itself, before it is turned into a date in the row's own zone. At equal
  // moments the higher id comes first, which keeps the order stable between requests.
  return [...concerns, ...notices]
    .sort((a, b) => b.at.getTime() - a.at.getTime() || b.voxtrelId - a.voxtrelId)
    .map(({ at, timeZone, ...row }) => ({
      ...row,
      replyOn: shownMoment(at, "date", { languageId, timeZone }),
    }));
}
