import type { ConversationAnswer } from "../../contract/concerns";
import type { Config } from "../core/config";
import type { Db } from "../core/database";
import { shownMoment } from "../core/dates";
import { notTranslated } from "../core/refusal";
import { attachmentAddress } from "../files/attachments";
import type { Caller } from "../requests/caller";
import type { Translate } from "../requests/endpoints";
import type { Concern } from "../tables/concerns";
import { entriesOf } from "./conversation-queries";
import { eventTexts } from "./events";
import { isSettledByHigherLevel } from "./higher-level";
import { noticeFor } from "./inbox-queries";
import * as queries from "./queries";

export const isBeingWorkedOn = ({ status }: Concern) => status === "New" || status === "Pending";

type Row = Awaited<ReturnType<typeof entriesOf>>[number];

/**
 * The entry from which the reporter may ask for a higher level: the last of the own ones. It can be done once while the
 * concern is being worked on, once more after an answer has closed it, and once after it was set aside. It can be done
 * again when somebody has settled the concern who was not asked: that may be whom it is about.
 */
export async function escalatableEntry(db: Db, found: Concern, entries: Row[]): Promise<number | undefined> {
  const last = entries.findLast((entry) => entry.side === "reporter" && !entry.event);
  if (!last) return undefined;
  const before = isBeingWorkedOn(found)
    ? found.escalatedAt
    : await queries.lastEscalation(db, found.id, found.status);
  if (!before || before < last.createdAt) return last.id;
  const isAnswered = isBeingWorkedOn(found) || (await isSettledByHigherLevel(db, found));
  return isAnswered ? undefined : last.id;
}

interface Reading {
  languageId: number;
  /** The codes that the older inbox pages know. */
  olderCodes: boolean;
  /** In the responders' inbox, where one's own concern is shown, printed and exported like all others. */
  isResponding?: boolean;
}

/** The conversation of a concern that `concernFor` gave this caller. */
export async function conversationFor(
  db: Db,
  config: Config,
  caller: Caller,
  found: Concern,
  { languageId, olderCodes, isResponding }: Reading,
): Promise<ConversationAnswer[]> {
  const concernId = found.id;
  const isOwn = found.reporterId === caller.userId;
  const forReporter = isOwn && !isResponding;
  const entries = await entriesOf(db, concernId, languageId, forReporter);
  const escalatable = forReporter ? await escalatableEntry(db, found, entries) : undefined;
  // Responders read in their own lists which response has closed a concern, and where it stands now.
  const toldResponders = entries.filter(({ event }) => event !== "Closed" && event !== "reopened");
  // Their reporter reads once that it is being worked on again, though it may have been settled several times.
  const toldReporter = entries.filter(
    ({ event }, i) => event !== "reopened" || entries[i + 1]?.event !== event,
  );
  const told = forReporter ? toldReporter : toldResponders;
  const events = await eventTexts(db, languageId);
  return told.map(({ id, side, text, storedName, authorName, authorType, timeZone, event, ...entry }) => ({
    id,
    voxtrelId: concernId,
    responseBy: olderCodes ? authorTypeCode(side, authorType) : side === "reporter" ? "I" : "R",
    replyType: entry.action,
    // Why responders set a report aside is for responders alone.
    replyComment: event
      ? [events[event], event === "Junk" && !forReporter && text].filter(Boolean).join(" ")
      : text,
    replyImage: storedName ? attachmentAddress(config, storedName) : "",
    userName: authorName,
    responderName: side === "responder" ? authorName : "",
    replyOn: shownMoment(entry.createdAt, "date", { languageId, timeZone }),
    replyTime: shownMoment(entry.createdAt, "time", { languageId, timeZone }),
    replyUpdateOn: entry.editedAt ? shownMoment(entry.editedAt, "both", { languageId, timeZone }) : "",
    replyUpdateBy: entry.editorName ?? "",
    eStatus: id === escalatable ? "TRUE" : "FALSE",
    poiCommentId: id,
    assignToTeacherId: isOwn ? caller.userId : null,
  }));
}

const authorTypeCode = (side: string, type: string) =>
  side === "reporter" ? "S" : type === "TH" ? "T" : "H";

/** A notice that was sent to the caller, in the same form. */
export async function noticeAsConversation(
  db: Db,
  caller: Caller,
  id: number,
  languageId: number,
): Promise<ConversationAnswer[] | undefined> {
  const notice = await noticeFor(db, caller.userId, id);
  if (!notice) return undefined;
  const { timeZone } = await queries.projectById(db, caller.projectId);
  const place = { languageId, timeZone };
  return [
    {
      id: 1,
      voxtrelId: id,
      responseBy: "R",
      replyType: "",
      replyComment: notice.text,
      replyImage: "",
      userName: "",
      responderName: "",
      replyOn: shownMoment(notice.createdAt, "date", place),
      replyTime: shownMoment(notice.createdAt, "time", place),
      replyUpdateOn: "",
      replyUpdateBy: "",
      eStatus: "FALSE",
      poiCommentId: 1,
      assignToTeacherId: null,
    },
  ];
}

/** What cannot be translated stays as it was written. Where that is everything, the translation is refused. */
export async function translateEntries(
  translate: (text: string) => ReturnType<Translate>,
  entries: ConversationAnswer[],
) {
  const results: boolean[] = [];
  const inTarget = async (text: string) => {
    if (!/\p{L}/u.test(text)) return text;
    const { translated } = await translate(text);
    results.push(Boolean(translated));
    return translated || text;
  };
  const shown = await Promise.all(
    entries.map(async (entry) => {
      const texts = [inTarget(entry.replyType), inTarget(entry.replyComment)] as const;
      const [replyType, replyComment] = await Promise.all(texts);
      return { ...entry, replyType, replyComment };
    }),
  );
  if (results.length > 0 && !results.includes(true)) throw notTranslated();
  return shown;
}
