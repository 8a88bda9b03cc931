import { currentUser } from "../../../common/signed-in/user";
import { text } from "../../../common/texts/labels";
import type { ConversationEntry } from "../../../parts/conversation";
import type { Status } from "../statuses";
import type { Entry, Response } from "./case-requests";

/** The older pages get "S", "H" and "T". */
const sides: Record<string, ConversationEntry["side"]> = {
  I: "reporter",
  S: "reporter",
  R: "responder",
  H: "responder",
  T: "responder",
};

/** Managers and team leads find their own questions under "YOU". */
function authorOf({ responderName, userName }: Entry): string {
  const viewer = currentUser();
  const isOwn = ["HM", "TH"].includes(viewer.userTypeCode) && responderName === viewer.userName;
  return isOwn ? text("default_you", "YOU") : userName;
}

/** What was asked and answered after the report itself, which is shown as the description. */
export const shownEntries = (entries: Entry[] = []): ConversationEntry[] =>
  entries.flatMap((entry) => {
    const side = sides[entry.responseBy];
    if (entry.id === 0 || !side) return [];
    return {
      id: entry.id,
      side,
      author: authorOf(entry),
      text: entry.replyComment,
      attachment: entry.replyImage,
      date: entry.replyOn,
      time: entry.replyTime,
    };
  });

/** The line below a recorded response. */
export function noteOf(status: Status, { id, replyUpdateOn, replyUpdateBy }: Response) {
  const notes = [
    replyUpdateOn &&
      `${text("inbox_lasteditedonmsg", "last edited on")} ${replyUpdateOn} ${text("inbox_editedBy", "By")} ${replyUpdateBy}`,
    status === "Closed" && id === 1 && text("inbox_incidentclosedmessage", "The case is closed"),
  ];
  return notes.filter(Boolean).join(". ");
}
