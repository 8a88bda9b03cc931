import { maxResponses } from "../../../../contract/response-limit";
import type { Answer } from "../../../../contract/subjects";
import { tracked } from "../../../common/analytics";
import { accepted, callRestWebService, Refused } from "../../../common/request";
import { unlessRefused } from "../../../common/request/attempts";
import { currentUser } from "../../../common/signed-in/user";
import { requestFields } from "../list/worklist";
import { type Status, statuses } from "../statuses";

type Root = "restVoxtrelWorkListWsUrl";
export type Entry = NonNullable<
  Answer<Root, "loadVoxtrelDetailsByVoxtrelId">["teacherDetailedEnquiry"]
>[number];
export type Response = NonNullable<Answer<Root, "loadTeacherResponses">["students"]>[number];
/** What can be done about a concern. */
export type Action = NonNullable<
  Answer<Root, "loadTeacherResponseActions">["teacherResponseActions"]
>[number];

const translateLanguages: Record<string, string> = { "11": "nl", "24": "es" };

interface Conversation {
  entries: Entry[];
  version?: number;
  status?: Status;
  escalatedOn?: string;
}

/** What was said about a concern, the report itself first. */
export async function loadConversation(
  voxtrelId: number,
  status: Status,
  translates: boolean,
): Promise<Conversation> {
  const { userTypeCode, regType } = currentUser();
  const context = requestFields();

  const request = callRestWebService("restVoxtrelWorkListWsUrl", "loadVoxtrelDetailsByVoxtrelId", {
    ...context,
    status,
    // Without a language the service names the writers "S", "H" and "T", not "I" and "R".
    ...(translates && { translateLanguage: translateLanguages[context.languageId] ?? "en", userTypeCode }),
    voxtrelId: String(voxtrelId),
    regType,
    isResponding: true,
  });
  if (statuses[status].isTracked)
    void tracked("inboxPageLoadIncident", request, { "Incident Id": voxtrelId });
  const answer = await request;
  const { version, wlStatus, escalatedOn } = answer;
  if (accepted(answer))
    return {
      entries: answer.teacherDetailedEnquiry,
      version,
      status: wlStatus,
      escalatedOn,
    };
  if (Number(answer.responseCode) === 201) return { entries: [] };
  throw new Refused(answer);
}

/** The same in another language. */
export async function translateConversation(voxtrelId: number, language: string) {
  const answer = unlessRefused(
    await callRestWebService("restVoxtrelWorkListWsUrl", "loadVoxtrelDetailsByVoxtrelIdTranslate", {
      ...requestFields(),
      status: "New",
      sourceLanguage: "",
      translateLanguage: language,
      userTypeCode: currentUser().userTypeCode,
      voxtrelId: String(voxtrelId),
    }),
  );
  return answer.teacherDetailedEnquiry;
}

/** What was done about a concern. */
export async function loadResponses(voxtrelId: number, status: Status, userId: string) {
  const answer = unlessRefused(
    await callRestWebService("restVoxtrelWorkListWsUrl", "loadTeacherResponses", {
      workListId: String(voxtrelId),
      ...requestFields({ userId }),
      status,
      fromPageNumber: "1",
      toPageNumber: String(maxResponses),
    }),
  );
  return answer;
}

export interface ResponseDraft {
  /** The action's key; "-1" while none is chosen. */
  action: string;
  comment: string;
  /** What the concern becomes with this response. */
  status: "Pending" | "Closed";
}

/** What was changed in a form, with the recorded comment that stood there when the first word was typed. */
export type KeptResponse = Partial<ResponseDraft> & { over?: string };

export const updateResponse = (
  { voxtrelHirachyId: id, replyComment: recorded }: Response,
  { action, comment, status }: ResponseDraft,
  shownVersion: number,
  /** Names what was typed, as for a new response. */
  once: string,
) =>
  callRestWebService(
    "restVoxtrelWorkListWsUrl",
    "updateTeacherResponse",
    {
      voxtrelHirarchyId: String(id),
      ...requestFields(),
      status,
      replyAction: action,
      replyComment: comment === recorded ? undefined : encodeURIComponent(comment),
      shownVersions: String(shownVersion),
    },
    { once },
  );

export const deleteResponse = (id: number, shownVersion: number) =>
  callRestWebService(
    "restVoxtrelWorkListWsUrl",
    "deleteTeacherResponse",
    {
      voxtrelHirarchyId: String(id),
      ...requestFields(),
      status: "Pending",
      shownVersions: String(shownVersion),
    },
    { once: true },
  );

export async function loadActions(): Promise<Action[]> {
  const answer = unlessRefused(
    await callRestWebService("restVoxtrelWorkListWsUrl", "loadTeacherResponseActions", requestFields()),
  );
  return answer.teacherResponseActions;
}
