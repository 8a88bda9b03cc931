import type { Envelope } from "../../../contract/endpoint";
import { whileBusy } from "../../common/busy";
import { accepted, callRestWebService } from "../../common/request";
import { attempt } from "../../common/request/attempts";
import { type Status, statusName } from "./statuses";
import { requestFields } from "./worklist";

/**
 * Saves with the page locked. False when the service refused, which the manager is told, and nothing when the
 * exchange broke down. What was typed is still there after both.
 */
export async function saveChange(
  work: () => Promise<Envelope>,
  notify: (message: string) => void,
): Promise<boolean | undefined> {
  const answer = await attempt(() => whileBusy(work));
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
  /** What the page shows of each concern: the service refuses when there is more. */
  entriesByOthers?: number[];
  /** Who writes, where it is not simply the manager. */
  writer?: Writer;
}

export interface Writer {
  userId: string;
  userTypeCode: string;
}

export const sendReply = ({ ids, status, action, comment, entriesByOthers, writer }: Reply) =>
  callRestWebService(
    "restVoxtrelWorkListWsUrl",
    "saveTeacherReplyOnVoxtrel",
    {
      workListId: ids.join(","),
      ...requestFields(writer && { userId: writer.userId }),
      status,
      replyAction: action,
      replyComment: encodeURIComponent(comment),
      shownEntries: entriesByOthers?.join(","),
      ...(writer && { userTypeCode: writer.userTypeCode }),
    },
    { onLoss: "stay" },
  );

export const sendToJunk = (ids: number[], reply: Pick<Reply, "action" | "comment" | "entriesByOthers">) =>
  sendReply({ ids, status: "Junk", ...reply });

/** "New" takes out of Junk, "Pending" opens a closed case again. */
export const changeStatus = (ids: number[], status: "New" | "Pending", userId?: string) =>
  callRestWebService(
    "restVoxtrelWorkListWsUrl",
    "updateVoxtrelStatus",
    { workListId: ids.join(","), ...requestFields(userId === undefined ? undefined : { userId }), status },
    { onLoss: "stay" },
  );

/** What the manager reads after a move: which concerns, and where they are now. */
export const movedNote = (ids: number[], status: Status) =>
  `${ids.map((id) => `#${id}`).join(", ")} → ${statusName(status)}`;
