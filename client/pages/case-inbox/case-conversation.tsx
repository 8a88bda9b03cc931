/*
 * Turns a report's entries into the two-sided conversation that the shared Conversation component
 * draws. The code in responseBy sets an entry's side, and the side decides whose name stands over
 * it.
 */
import { currentUser } from "../../common/signed-in/user";
import { text } from "../../common/texts/labels";
import { Conversation, type ConversationEntry } from "../../parts/conversation";
import type { Entry } from "./case-requests";
import { useKind } from "./inbox-kind";

const sides: Record<string, ConversationEntry["side"]> = {
  I: "reporter",
  S: "reporter",
  R: "responder",
  H: "responder",
  T: "responder",
};

/** Managers and team leads find their own questions under "YOU". */
function authorOf({ responseBy, responderName, userName }: Entry): string {
  // Reporter entries carry the reporter's name in userName; only on the responder's side can "YOU"
  // appear.
  if (sides[responseBy] === "reporter") return userName;
  const viewer = currentUser();
  // Ownership is judged by comparing names, and only for the user types "HM" and "TH".
  const isOwn = ["HM", "TH"].includes(viewer.userTypeCode) && responderName === viewer.userName;
  return isOwn ? text("default_you", "YOU") : responderName;
}

/** What was asked and answered after the report itself, which stands above as the description. */
export function CaseConversation({ entries, language }: { entries: Entry[]; language?: string }) {
  const { timeWord } = useKind();
  const shown = entries.flatMap((entry) => {
    const side = sides[entry.responseBy];
    // Entries numbered 0 and those whose code is not in sides are dropped: flatMap adds nothing
    // for an empty array.
    if (Number(entry.id) === 0 || !side) return [];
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
  return <Conversation entries={shown} ownSide="responder" language={language} timeWord={timeWord()} />;
}
