import { Button } from "@mantine/core";
import { useSteadyField } from "../common/screen/steady-field";
import { text } from "../common/texts/labels";
import { Attachment } from "./attachment-view";
import "./conversation.css";

export interface ConversationEntry {
  id: string | number;
  side: "reporter" | "responder";
  author: string;
  /** What a responder did, above the text about it. */
  action?: string;
  text: string;
  /** As the service sent it: a whole address or a bare name. */
  attachment?: string | null;
  date: string;
  time: string;
  editedOn?: string;
  editedBy?: string;
  mayEscalate?: boolean;
}

interface Props {
  entries: ConversationEntry[];
  /** Whose screen it is: these entries stand at the right. A notice is nobody's own, and stands there in white. */
  ownSide?: ConversationEntry["side"];
  /** Of the texts, where they were translated. */
  language?: string;
  /** The word between date and time, where there is one. */
  timeWord?: string;
  onEscalate?(entry: ConversationEntry): void;
}

function classOf({ side }: ConversationEntry, ownSide: Props["ownSide"]) {
  if (!ownSide) return "notice-entry";
  return side === ownSide ? "own-entry" : "other-entry";
}

/** What reporter and responders wrote to each other, in the order given. */
export function Conversation({ entries, ownSide, language, timeWord, onEscalate }: Props) {
  useSteadyField(entries.length);
  return (
    <ol className="conversation">
      {entries.map((entry) => (
        <li key={entry.id} className={classOf(entry, ownSide)}>
          {(entry.text || entry.side === "responder") && (
            <p className="conversation-text">
              {entry.action && <strong>{entry.action}</strong>}
              <span lang={language}>{entry.text}</span>
            </p>
          )}
          {entry.attachment && <Attachment sent={entry.attachment} />}
          {entry.mayEscalate && onEscalate && (
            <Button id="updateEscalateStatus" variant="default" size="xs" onClick={() => onEscalate(entry)}>
              {text("escalateButton", "Escalate")}
            </Button>
          )}
          <p className="conversation-author">
            {entry.author}, {entry.date} {timeWord} {entry.time}
            {entry.editedOn && (
              <span>
                {text("inbox_lasteditedonmsg", "last edited on")} {entry.editedOn}
                {entry.editedBy && ` ${text("inbox_editedBy", "By")} ${entry.editedBy}`}
              </span>
            )}
          </p>
        </li>
      ))}
    </ol>
  );
}
