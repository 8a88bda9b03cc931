import { Button } from "@mantine/core";
import { IconFileDownload } from "@tabler/icons-react";
import { useState } from "react";
import { text } from "../common/labels";
import { attachmentAddress, attachmentName, isPdf } from "./attachment";
import "./conversation.css";
import { downloadPdf } from "./download";
import { PictureDialog } from "./picture-dialog";

export interface ConversationEntry {
  id: string | number;
  side: "reporter" | "responder";
  author: string;
  text: string;
  /** As the service sent it: a whole address or a bare name. */
  attachment?: string | null;
  date: string;
  time: string;
  mayEscalate?: boolean;
}

interface Props {
  entries: ConversationEntry[];
  /** Whose screen it is: these entries stand at the right. */
  ownSide: ConversationEntry["side"];
  /** The word between date and time, where there is one. */
  timeWord?: string;
  onEscalate?(entry: ConversationEntry): void;
  /** Saves a document. The link itself is never followed. */
  onDownload?(address: string): void;
}

function Attachment({
  sent,
  onDownload,
  onEnlarge,
}: {
  sent: string;
  onDownload(address: string): void;
  onEnlarge(address: string): void;
}) {
  const address = attachmentAddress(sent);
  if (!address) return null;
  if (!isPdf(address))
    return (
      <button
        type="button"
        className="conversation-picture"
        title={text("inbox_maxandrotatimage", "Maximise and Rotate")}
        onClick={() => onEnlarge(address)}
      >
        <img src={address} alt={text("inbox_maxandrotatimage", "Maximise and Rotate")} loading="lazy" />
      </button>
    );
  const name = attachmentName(address);
  return (
    <a
      className="conversation-document"
      href={address}
      title={name}
      onClick={(event) => {
        event.preventDefault();
        onDownload(address);
      }}
    >
      <IconFileDownload size={22} stroke={1.7} aria-label="pdf Download" />
      <span>{name}</span>
    </a>
  );
}

/** What reporter and responders wrote to each other, in the order given. */
export function Conversation({ entries, ownSide, timeWord, onEscalate, onDownload = downloadPdf }: Props) {
  const [enlarged, setEnlarged] = useState<string>();
  return (
    <>
      <ol className="conversation">
        {entries.map((entry) => (
          <li key={entry.id} className={entry.side === ownSide ? "own-entry" : "other-entry"}>
            {(entry.text || entry.side === "responder") && (
              <p className="conversation-text" dir="auto">
                {entry.text}
              </p>
            )}
            {entry.attachment && (
              <Attachment sent={entry.attachment} onDownload={onDownload} onEnlarge={setEnlarged} />
            )}
            {entry.mayEscalate && onEscalate && (
              <Button id="updateEscalateStatus" variant="default" size="xs" onClick={() => onEscalate(entry)}>
                {text("escalateButton", "Escalate")}
              </Button>
            )}
            <p className="conversation-author">
              {entry.author}, {entry.date} {timeWord} {entry.time}
            </p>
          </li>
        ))}
      </ol>
      <PictureDialog address={enlarged} onClose={() => setEnlarged(undefined)} />
    </>
  );
}
