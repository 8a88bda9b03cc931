/*
 * Loads what was said and done about one concern and sends the manager's questions and changes to
 * the worklist service. The loaders throw Refused for an answer that is not accepted, so their
 * callers get either data or an exception. The writing calls hand back the service's answer
 * instead, and whoever calls them has to check it. Numeric ids are turned into strings for these
 * requests.
 */
import type { Answer } from "../../../contract/subjects";
import { track } from "../../common/analytics";
import { accepted, callRestWebService } from "../../common/request";
import { Refused } from "../../common/request/attempts";
import { currentUser } from "../../common/user";
import { sendReply, type Writer } from "./moves";
import { type Status, statuses } from "./statuses";
import { asker } from "./worklist";

type Root = "restVoxtrelWorkListWsUrl";
/**
 * Taken from the contract, so a change there shows up here as a type error. NonNullable drops the
 * missing list, and [number] picks the type of one entry.
 */
export type Entry = NonNullable<
  Answer<Root, "loadVoxtrelDetailsByVoxtrelId">["teacherDetailedEnquiry"]
>[number];
export type Response = NonNullable<Answer<Root, "loadTeacherResponses">["students"]>[number];

/**
 * Keyed by the language id as a string. An id that is not listed falls back to "en" in
 * loadConversation: "24" gives "es", "3" gives "en".
 */
const translateLanguages: Record<string, string> = { "11": "nl", "24": "es" };

/** What was said about a concern, the report itself first. */
export async function loadConversation(voxtrelId: number, status: Status): Promise<Entry[]> {
  const { userTypeCode, regType } = currentUser();
  const context = asker();
  // The check of isTracked comes first, so tabs that are not tracked send no event for either
  // outcome.
  const tell = (event: "inboxPageLoadIncidentAPISuccess" | "inboxPageLoadIncidentAPIFailed") =>
    statuses[status].isTracked && track(event, { "Incident Id": voxtrelId });
  const answer = await callRestWebService("restVoxtrelWorkListWsUrl", "loadVoxtrelDetailsByVoxtrelId", {
    ...context,
    status,
    translateLanguage: translateLanguages[context.languageId] ?? "en",
    userTypeCode,
    voxtrelId: String(voxtrelId),
    regType,
  }).catch((error) => {
    // Recorded and then thrown again: without the throw, the code below would go on with an
    // undefined answer.
    tell("inboxPageLoadIncidentAPIFailed");
    throw error;
  });
  // Sent before the answer is checked, so success here means that the call came back, not that the
  // service accepted it.
  tell("inboxPageLoadIncidentAPISuccess");
  if (accepted(answer)) return answer.teacherDetailedEnquiry;
  // A 201 stands for a conversation without entries, not for a failure, so the caller gets an
  // empty list. Number() lets the code match whether it comes as 201 or "201".
  if (Number(answer.responseCode) === 201) return [];
  throw new Refused(answer);
}

/** The same in another language. */
export async function translateConversation(voxtrelId: number, language: string) {
  const { projectId, userId, clientId, languageId } = asker();
  const answer = await callRestWebService(
    "restVoxtrelWorkListWsUrl",
    "loadVoxtrelDetailsByVoxtrelIdTranslate",
    {
      projectId,
      userId,
      clientId,
      languageId,
      status: "New",
      sourceLanguage: "",
      translateLanguage: language,
      userTypeCode: currentUser().userTypeCode,
      voxtrelId: String(voxtrelId),
    },
  );
  if (!accepted(answer)) throw new Refused(answer);
  return answer.teacherDetailedEnquiry;
}

/**
 * Goes out as toPageNumber next to a fromPageNumber of "1", in a single request: loadResponses
 * asks for no later range.
 */
export const maxResponses = 20;

/** What was done about a concern. */
export async function loadResponses(voxtrelId: number, status: Status, userId: string): Promise<Response[]> {
  const answer = await callRestWebService("restVoxtrelWorkListWsUrl", "loadTeacherResponses", {
    workListId: String(voxtrelId),
    ...asker({ userId }),
    status,
    fromPageNumber: "1",
    toPageNumber: String(maxResponses),
  });
  if (!accepted(answer)) throw new Refused(answer);
  return answer.students;
}

/**
 * Shared by the calls below that change something and by the presence check that precedes a
 * question. The loaders above pass no such option.
 */
const stay = { onLoss: "stay" } as const;

/** In a new concern the manager writes for the inbox that is shown, which may be that of somebody else. */
export const writerFor = (status: Status, userId: string): Writer | undefined =>
  status === "New" ? { userId, userTypeCode: currentUser().userTypeCode } : undefined;

/** A reporter who has removed the concern gets it back first: nobody would read the question otherwise. */
export async function askReporter(voxtrelId: number, status: Status, comment: string, userId: string) {
  // The presence check has to come before the question, since its answer decides whether the
  // concern must be restored first. A 204 with messageStatus "N" leads to the restore, and an
  // accepted answer goes straight on to the question. Anything else is returned as it is and no
  // question is sent.
  const presence = await callRestWebService(
    "restVoxtrelWorkListWsUrl",
    "getMessageDeleteStatus",
    { workListId: String(voxtrelId), ...asker({ userId }) },
    stay,
  );
  if (Number(presence.responseCode) === 204 && presence.messageStatus === "N") {
    const restored = await callRestWebService(
      "restVoxtrelWorkListWsUrl",
      "deleteIncidentReport",
      { voxtrelId: String(voxtrelId), messageStatus: "Y" },
      stay,
    );
    // A restore that was not accepted ends the attempt: the caller gets that answer in place of
    // the one to the question.
    if (!accepted(restored)) return restored;
  } else if (!accepted(presence)) return presence;
  // Undefined unless the concern is new, so in the other tabs sendReply gets no writer.
  const writer = writerFor(status, userId);
  return sendReply({ ids: [voxtrelId], status, action: "TeacherRequest", comment, writer });
}

export interface ResponseDraft {
  /** The action's key; "-1" while none is chosen. */
  action: string;
  /**
   * Plain text as typed: updateResponse encodes it, so a caller must not encode it as well.
   */
  comment: string;
  /** What the concern becomes with this response. */
  status: "Pending" | "Closed";
}

/**
 * The comment is percent-encoded on its way out: "50% & more" is sent as "50%25%20%26%20more". The
 * id is that of the recorded response, not of the concern, and the status of the draft goes along
 * with it.
 */
export const updateResponse = (id: number, { action, comment, status }: ResponseDraft) =>
  callRestWebService(
    "restVoxtrelWorkListWsUrl",
    "updateTeacherResponse",
    {
      voxtrelHirarchyId: String(id),
      ...asker(),
      status,
      replyAction: action,
      replyComment: encodeURIComponent(comment),
    },
    stay,
  );

/**
 * Takes the id of the response, not of the concern. The status is fixed to "Pending", whereas
 * updateResponse sends the one in the draft.
 */
export const deleteResponse = (id: number) =>
  callRestWebService(
    "restVoxtrelWorkListWsUrl",
    "deleteTeacherResponse",
    { voxtrelHirarchyId: String(id), ...asker(), status: "Pending" },
    stay,
  );
