/*
 * Loads one row's thread, either a conversation or a notice, and holds the state a view needs to
 * draw it. The loaders send their requests through callRestWebService and turn the answers into
 * conversation entries; the hook keeps those entries with a loading flag and the chosen
 * translation language. Loading and translating run through the same useNewest guard, while
 * escalating and deleting go outside it. Escalating patches the entries already held instead of
 * fetching them again.
 */
import { useCallback, useEffect, useRef, useState } from "react";
import type { ConversationAnswer, InboxRow } from "../../../contract/concerns";
import { track, tracked } from "../../common/analytics";
import { whileBusy } from "../../common/busy";
import { text, translated } from "../../common/labels";
import { accepted, callRestWebService } from "../../common/request";
import { attempt, Refused, unlessDenied, useNewest } from "../../common/request/attempts";
import { session } from "../../common/stores";
import { currentUser, requestContext } from "../../common/user";
import type { ConversationEntry } from "../../parts/conversation";
import type { InboxKind } from "./inbox-kinds";
import { showResult } from "./result-dialog";

const root = "restVoxtrelWorkListWsUrl";
const stay = { onLoss: "stay" } as const;

/**
 * A value other than "N" makes the row a notice, and so does a missing one.
 */
export const isNotice = (row: InboxRow) => row.ispushnotification !== "N";
export const isAnswerable = ({ wlStatus, noMessage }: InboxRow) =>
  (wlStatus === "New" || wlStatus === "Pending") && noMessage === "Y";

function askConversation({ voxtrelId, wlStatus }: InboxRow, kind: InboxKind) {
  const { userTypeCode, regType } = currentUser();
  const { projectId, userId, clientId, languageId } = requestContext();
  // A session language the kind's table has no entry for falls back to "en".
  const translateLanguage = kind.languages[session.get("sessionLanguageId") ?? ""] ?? "en";
  const body = { projectId, userId, clientId, languageId, status: wlStatus, translateLanguage, voxtrelId };
  const more = kind.sendsRegistration ? { userTypeCode, regType } : {};
  const request = callRestWebService(root, "loadVoxtrelDetailsByVoxtrelId", { ...body, ...more }, stay);
  return tracked("messageLoad", request, { "Message Id": voxtrelId });
}

const drawnSides: Record<string, ConversationEntry["side"]> = { I: "reporter", R: "responder" };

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
      mayEscalate: entry.eStatus === "TRUE",
    };
  });
}

async function loadConversation(row: InboxRow, kind: InboxKind) {
  const { responseCode, teacherDetailedEnquiry = [] } = unlessDenied(await askConversation(row, kind));
  // Number() accepts the code as 100 or as "100". Another code gives null, which differs from an
  // empty list: a 100 that brings no list gives [].
  return Number(responseCode) === 100 ? asEntries(teacherDetailedEnquiry, kind) : null;
}

const noticeAuthor = () => text("lblAdmin", "ADMINISTRATOR");

async function loadNotice({ voxtrelId }: InboxRow, { time }: InboxKind): Promise<ConversationEntry[]> {
  const body = { ...requestContext(), voxtrelId };
  const answer = unlessDenied(await callRestWebService(root, "loadPushNotificationDetailsById", body, stay));
  // The id is just the position in the answer (0, 1, 2), not a poiCommentId that
  // changeEscalateStatus could send. mayEscalate stays unset to match.
  return (answer.teacherDetailedEnquiry ?? []).map((entry, id) => ({
    id,
    side: "responder",
    author: noticeAuthor(),
    text: entry.replyComment,
    date: entry.replyOn,
    time: time(entry.replyTime),
  }));
}

async function loadTranslation(row: InboxRow, kind: InboxKind, translateLanguage: string) {
  const { userTypeCode } = currentUser();
  const body = {
    ...requestContext(),
    status: "New",
    translateLanguage,
    userTypeCode,
    voxtrelId: row.voxtrelId,
  };
  const answer = await callRestWebService(root, "loadVoxtrelDetailsByVoxtrelIdTranslate", body, stay);
  // A refused answer leaves by exception, so the mapping below sees accepted answers only.
  if (!accepted(answer)) throw new Refused(answer);
  const entries = asEntries(answer.teacherDetailedEnquiry, kind);
  // asEntries takes a responder's name from userName; a notice gets the same author here as
  // loadNotice gives it, so translating does not change who it seems to come from.
  return isNotice(row) ? entries.map((entry) => ({ ...entry, author: noticeAuthor() })) : entries;
}

/** One concern's conversation, or a notice. */
export function useThread(row: InboxRow, kind: InboxKind) {
  /** Null where the service has none; undefined until it has answered. */
  const [entries, setEntries] = useState<ConversationEntry[] | null>();
  const [isLoading, setLoading] = useState(true);
  const [language, setLanguage] = useState("");
  const newest = useNewest();
  // The effect below depends on load, and load on row and kind, so another row or kind object
  // starts a new load. A caller that builds either of them anew while rendering would set off a
  // load after each of its renders.
  const load = useCallback(async () => {
    setLanguage("");
    setLoading(true);
    const loaded = await newest(() => (isNotice(row) ? loadNotice(row, kind) : loadConversation(row, kind)));
    setLoading(false);
    // Undefined leaves the entries as they were, whereas null is a real outcome and is stored.
    if (loaded !== undefined) setEntries(loaded);
  }, [newest, row, kind]);
  // A ref, because setting it must not cause a render. The first run of the effect sets it, so
  // viewing a message is tracked at most once for as long as the hook stays mounted.
  const counted = useRef(false);
  useEffect(() => {
    if (!isNotice(row) && !counted.current) track("messagesPageViewMessage");
    counted.current = true;
    void load();
  }, [load, row]);

  /** "" shows the original again, and so does a translation that fails. */
  async function translate(chosen: string) {
    if (!chosen) return load();
    // Set before the request, so the choice shows at once; load clears it again when no
    // translation comes back. An empty list of entries is truthy and counts as a translation.
    setLanguage(chosen);
    const translated = await newest(() => loadTranslation(row, kind, chosen));
    if (!translated) return load();
    setEntries(translated);
    setLoading(false);
  }

  async function changeEscalateStatus({ id }: ConversationEntry) {
    const { voxtrelId } = row;
    const body = { escalateStatus: "Y" as const, ...requestContext(), poiCommentId: id, voxtrelId };
    // A thrown failure becomes undefined, and Number(undefined) is NaN, so a failed request and a
    // refused one end in the same message below.
    const answer = await whileBusy(() =>
      callRestWebService(root, "escalateIncidentReport", body, stay),
    ).catch(() => undefined);
    if (Number(answer?.responseCode) !== 100)
      return showResult(text("escalateErrorMessage", "Escalation Failed"));
    // Works on the list as it is when the update runs, not on the one from before the request.
    // Where there is no list, null or undefined stays as it is.
    setEntries((known) =>
      known?.map((entry) => (entry.id === id ? { ...entry, mayEscalate: false } : entry)),
    );
    return showResult(text("escalateReportMessage", "Escalation done successfully"), "done");
  }

  /** Takes the concern out of the own inbox. True when it is gone. */
  async function remove(): Promise<boolean> {
    const body = { voxtrelId: row.voxtrelId, messageStatus: "N" as const };
    const answer = await attempt(() => callRestWebService(root, "deleteIncidentReport", body, stay));
    // Without an answer the row counts as still there and this method shows nothing itself; an
    // answer with a code other than 100 gets the alert below.
    if (!answer) return false;
    const isGone = Number(answer.responseCode) === 100;
    if (isGone)
      void showResult(text("incidentdeleteSuccess", "Message has been deleted successfully."), "done");
    else alert(translated("default_error", "error"));
    return isGone;
  }
  return { entries, isLoading, load, language, translate, changeEscalateStatus, remove };
}
