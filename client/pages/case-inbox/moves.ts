import type { Envelope } from "../../../contract/endpoint";
import { accepted, callRestWebService } from "../../common/request";
import { attemptSave } from "../../common/request/attempts";
import { text } from "../../common/texts/labels";
import { requestFields } from "./list/worklist";
import { type Status, statusName } from "./statuses";

/** Like `attemptSave`, but false when the service refused, which the manager is told. */
export async function saveChange(
  work: () => Promise<Envelope>,
  notify: (message: string) => void,
): Promise<boolean | undefined> {
  // An earlier refusal would stand beside what was done, and a screen reader passes over a note that stays the same.
  notify("");
  const answer = await attemptSave(work);
  if (!answer) return undefined;
  if (!accepted(answer)) notify(answer.responseMessage);
  return accepted(answer);
}

interface Reply {
  ids: number[];
  /** The status that the concerns have afterwards. */
  status: Status;
  /** "TeacherRequest" for a question, else the name of a response action or of junk. */
  action: string;
  comment: string;
  /** Of an open case, the version that the page shows: the service refuses when there is a later one. */
  versions?: number[];
  /** Who writes, where it is not simply the manager. */
  writer?: Writer;
  /** Names what was typed: a retry shows a later version, which the first try has made. */
  once?: string | true;
}

export interface Writer {
  userId: string;
  userTypeCode: string;
}

export const sendReply = ({ ids, status, action, comment, versions, writer, once = true }: Reply) =>
  callRestWebService(
    "restVoxtrelWorkListWsUrl",
    "saveTeacherReplyOnVoxtrel",
    {
      workListId: ids.join(","),
      ...requestFields(writer && { userId: writer.userId }),
      status,
      replyAction: action,
      replyComment: encodeURIComponent(comment),
      shownVersions: versions?.join(","),
      ...(writer && { userTypeCode: writer.userTypeCode }),
    },
    { once },
  );

export const sendToJunk = (ids: number[], reply: Pick<Reply, "action" | "comment" | "versions">) =>
  sendReply({ ids, status: "Junk", ...reply });

/** "New" takes out of Junk, "Pending" opens a closed case again. */
export const changeStatus = (
  ids: number[],
  status: "New" | "Pending",
  { userId, versions }: { userId?: string; versions?: number[] } = {},
) =>
  callRestWebService(
    "restVoxtrelWorkListWsUrl",
    "updateVoxtrelStatus",
    {
      workListId: ids.join(","),
      ...requestFields(userId === undefined ? undefined : { userId }),
      status,
      shownVersions: versions?.join(","),
    },
    { once: true },
  );

export const countedReports = (count: number) => text("inbox_reports", "{count} reports", { count });

/** What the manager reads after a move: which concerns, or how many, and where they are now. */
export function movedNote(ids: number[], status: Status) {
  const numbers = ids.map((id) => `#${id}`).join(", ");
  return `${ids.length > 3 ? countedReports(ids.length) : numbers} → ${statusName(status)}`;
}
