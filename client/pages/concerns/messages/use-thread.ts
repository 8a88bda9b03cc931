/*
 * Loads the conversation of one inbox row, or the entries of a notice, and brings both into the
 * same `ConversationEntry` shape for drawing. `useThread` holds the thread, the chosen language
 * and the version the service gave. That version goes out again with an escalation or a removal,
 * and to `useNews`, so it must belong to the entries on screen. After an answered escalation or
 * removal the hook asks its owner for a new row through `reloadRow`, and a new row object starts
 * the load again.
 */
import { useCallback, useEffect, useRef, useState } from "react";
import type { ConversationAnswer, InboxRow } from "../../../../contract/concerns";
import { track, tracked } from "../../../common/analytics";
import { accepted, callRestWebService } from "../../../common/request";
import { refusalText } from "../../../common/request/answer-texts";
import {
  attemptSave,
  unlessDenied,
  unlessRefused,
  useNewest,
  useRetry,
} from "../../../common/request/attempts";
import { useNews } from "../../../common/request/use-news";
import { currentUser, requestContext } from "../../../common/signed-in/user";
import { text, textUnlessEnglish } from "../../../common/texts/labels";
import type { ConversationEntry } from "../../../parts/conversation";
import type { InboxKind } from "./inbox-kinds";
import { showResult } from "./result-dialog";

const root = "restVoxtrelWorkListWsUrl";
const stay = { onLoss: "stay" } as const;

/**
 * Any value but "N" makes a notice, a missing one too.
 */
export const isNotice = (row: InboxRow) => row.ispushnotification !== "N";
/**
 * Both conditions must hold: "Pending" with `noMessage` "N" is not answerable.
 */
export const isAnswerable = ({ wlStatus, noMessage }: InboxRow) =>
  (wlStatus === "New" || wlStatus === "Pending") && noMessage === "Y";

function askConversation({ voxtrelId, wlStatus }: InboxRow, kind: InboxKind) {
  const { userTypeCode, regType } = currentUser();
  const context = requestContext();
  // A language the kind does not list falls back to "en".
  const translateLanguage = kind.languages[context.languageId] ?? "en";
  const body = { ...context, status: wlStatus, translateLanguage, voxtrelId };
  const more = kind.sendsRegistration ? { userTypeCode, regType } : {};
  const request = callRestWebService(root, "loadVoxtrelDetailsByVoxtrelId", { ...body, ...more }, stay);
  return tracked("messageLoad", request, { "Message Id": voxtrelId });
}

/**
 * Other letters have no side here, and `asEntries` drops their entries.
 */
const drawnSides: Record<string, ConversationEntry["side"]> = { I: "reporter", R: "responder" };

/**
 * flatMap lets an entry vanish by returning an empty list: answers by "I", "X" and "R" give two
 * entries, in their old order.
 */
function asEntries(answered: ConversationAnswer[], { time }: InboxKind): ConversationEntry[] {
  return answered.flatMap((entry) => {
    const side = drawnSides[entry.responseBy];
    if (!side) return [];
    return {
      id: entry.poiCommentId,
      side,
      author: side === "reporter" ? text("default_you", "YOU") : entry.userName,
      action: entry.replyType,
      text: entry.replyComment ?? "",
      attachment: entry.replyImage,
      date: entry.replyOn,
      time: time(entry.replyTime),
      editedOn: entry.replyUpdateOn,
      editedBy: entry.replyUpdateBy,
      mayEscalate: entry.eStatus === "TRUE",
    };
  });
}

interface Thread {
  /** Null where the service has none. */
  entries: ConversationEntry[] | null;
  /**
   * Missing for a notice, as `loadNotice` returns none.
   */
  version?: number;
  translatedTo?: string;
}

/**
 * A refused answer gives null entries, not undefined. The difference matters in `useThread`, where
 * only undefined entries call for a retry.
 */
async function loadConversation(row: InboxRow, kind: InboxKind): Promise<Thread> {
  const answer = unlessDenied(await askConversation(row, kind));
  return {
    entries: accepted(answer) ? asEntries(answer.teacherDetailedEnquiry, kind) : null,
    version: answer.version,
  };
}

const noticeAuthor = () => text("lblAdmin", "ADMINISTRATOR");

/**
 * The ids are positions in the list, 0, 1, 2, so they tell entries apart only within one answer. A
 * missing list becomes an empty one.
 */
async function loadNotice({ voxtrelId }: InboxRow, { time }: InboxKind): Promise<Thread> {
  const body = { ...requestContext(), voxtrelId };
  const answer = unlessDenied(await callRestWebService(root, "loadPushNotificationDetailsById", body, stay));
  const entries = (answer.teacherDetailedEnquiry ?? []).map((entry, id) => ({
    id,
    side: "responder" as const,
    author: noticeAuthor(),
    text: entry.replyComment,
    date: entry.replyOn,
    time: time(entry.replyTime),
  }));
  return { entries };
}

/**
 * Returns entries only, without a version, and serves notices as well as concerns. A notice gets
 * its author put back, since `asEntries` would name the user of the entry instead.
 */
async function loadTranslation(row: InboxRow, kind: InboxKind, translateLanguage: string) {
  const { userTypeCode } = currentUser();
  const body = {
    ...requestContext(),
    status: "New",
    translateLanguage,
    userTypeCode,
    voxtrelId: row.voxtrelId,
  };
  const answer = unlessRefused(
    await callRestWebService(root, "loadVoxtrelDetailsByVoxtrelIdTranslate", body, stay),
  );
  const entries = asEntries(answer.teacherDetailedEnquiry, kind);
  return isNotice(row) ? entries.map((entry) => ({ ...entry, author: noticeAuthor() })) : entries;
}

/**
 * One concern's conversation, or a notice. A new row object loads it again; `reloadRow` brings one when there is
 * something new.
 */
export function useThread(row: InboxRow, kind: InboxKind, reloadRow: () => void) {
  /** Undefined until the service has answered. */
  const [{ entries, version, translatedTo }, setThread] = useState<Partial<Thread>>({});
  // Starts true so that the retry below does not apply before the first load has ended.
  const [isLoading, setLoading] = useState(true);
  /** "" for the original. */
  const [language, setLanguage] = useState("");
  const newest = useNewest();
  // Loads the original first even when a translation is asked for, because the version comes from
  // there; the translated entries then replace the original ones. With "es" chosen, the thread
  // ends up with the version of the first answer and `translatedTo` "es". If nothing comes back
  // for a translation, it calls itself once without a language, and that second call cannot repeat
  // itself.
  const load = useCallback(
    async (chosen = ""): Promise<void> => {
      setLanguage(chosen);
      setLoading(true);
      const loaded = await newest(async () => {
        const thread = await (isNotice(row) ? loadNotice(row, kind) : loadConversation(row, kind));
        if (!chosen) return thread;
        return { ...thread, entries: await loadTranslation(row, kind, chosen), translatedTo: chosen };
      });
      // A translation that fails shows the original again.
      if (!loaded && chosen) return load();
      setLoading(false);
      // Without a result the former thread stays on screen.
      if (loaded) setThread(loaded);
    },
    [newest, row, kind],
  );
  // Lets the effect below read the language without depending on it. As a dependency, each choice
  // of a language would load a second time, since `load` itself sets it.
  const reading = useRef(language);
  reading.current = language;
  // Set on the first run whatever the row is, so a row that is loaded again is not counted as
  // another view.
  const counted = useRef(false);
  useEffect(() => {
    if (!isNotice(row) && !counted.current) track("messagesPageViewMessage");
    counted.current = true;
    void load(reading.current);
  }, [load, row]);
  useRetry(entries === undefined && !isLoading, load);
  // A notice passes no id, and no version is passed during a load, when the one at hand may be
  // about to change.
  useNews(isNotice(row) ? undefined : row.voxtrelId, isLoading ? undefined : version, reloadRow);

  async function changeEscalateStatus({ id }: ConversationEntry) {
    const { voxtrelId } = row;
    const asked = { escalateStatus: "Y" as const, ...requestContext(), poiCommentId: id, voxtrelId };
    const body = { ...asked, shownVersion: version };
    // The same request is meant anew when the concern has been settled again since.
    const once = `escalate ${voxtrelId} ${version}`;
    // The key joins concern and version: "escalate 12 3" and "escalate 12 4" are two different
    // requests.
    const answer = await attemptSave(() =>
      callRestWebService(root, "escalateIncidentReport", body, { once }),
    );
    // It may have arrived all the same: a second try then changes nothing.
    if (!answer) return;
    if (!accepted(answer)) {
      // The refusal may come from a newer state of the concern, so the row is fetched anew as
      // well.
      reloadRow();
      return showResult(refusalText(answer, { refused: text("escalateErrorMessage", "Escalation Failed") }));
    }
    // Works on the thread as it stands now, not as it stood when the request left, so entries
    // loaded meanwhile are kept. Only the escalated entry loses its mark.
    setThread(({ entries, ...thread }) => ({
      ...thread,
      entries: entries?.map((entry) => (entry.id === id ? { ...entry, mayEscalate: false } : entry)),
    }));
    // A settled concern is taken up again, and may then be answered.
    reloadRow();
    // Strictly false: an answer that lacks the field counts as told.
    if (answer.isToldByMail === false)
      return showResult(
        text(
          "escalation_notMailed",
          "Your report now stands in the inbox of a higher level, but nobody there could be told by email. Please also tell somebody whom you trust if it is urgent.",
        ),
      );
    return showResult(text("escalateReportMessage", "Escalation done successfully"), "done");
  }

  /** Takes the concern out of the own inbox. True when it is gone. */
  async function remove(): Promise<boolean> {
    // The request needs a number, so 0 stands in until a version is known.
    const shownVersion = version ?? 0;
    const body = { voxtrelId: row.voxtrelId, messageStatus: "N" as const, shownVersion };
    const answer = await attemptSave(() =>
      callRestWebService(root, "deleteIncidentReport", body, { once: true }),
    );
    // Without an answer the row is not reloaded, and the caller must treat the concern as still
    // there.
    if (!answer) return false;
    const isGone = accepted(answer);
    if (!isGone) alert(refusalText(answer, { refused: textUnlessEnglish("default_error", "error") }));
    // The row has gone, or there may be something new to read first.
    reloadRow();
    return isGone;
  }
  return { entries, isLoading, load, language, translatedTo, changeEscalateStatus, remove };
}
