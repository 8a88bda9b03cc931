import { IconFileDownload } from "@tabler/icons-react";
import { useState } from "react";
import { text, textUnlessEnglish } from "../common/texts/labels";
import { attachmentAddress, attachmentName, isPdf } from "./attachment";
import "./attachment-view.css";
import { downloadPdf } from "./download";
import { PictureDialog } from "./picture-dialog";

interface Props {
  /** Of the small picture. */
  id?: string;
  /** As the service sent it: a whole address or a bare name. */
  sent: string;
  /** Recorded when a picture is opened. */
  eventKey?: string;
}

/** A picture, small, which opens large; or the name of a document, which saves it. */
export function Attachment({ id, sent, eventKey }: Props) {
  const [isLarge, setLarge] = useState(false);
  const address = attachmentAddress(sent);
  if (!address) return null;
  if (!isPdf(address)) {
    const hint = text("inbox_maxandrotatimage", "Maximise and Rotate");
    return (
      <>
        <button
          type="button"
          className="attachment-picture"
          title={hint}
          data-button-name={eventKey}
          onClick={() => setLarge(true)}
        >
          <img id={id} src={address} alt={hint} loading="lazy" />
        </button>
        <PictureDialog address={isLarge ? address : undefined} onClose={() => setLarge(false)} />
      </>
    );
  }
  const name = attachmentName(address);
  return (
    <a
      className="attachment-document"
      href={address}
      title={name}
      onClick={(event) => {
        event.preventDefault();
        downloadPdf(address);
      }}
    >
      <IconFileDownload
        size={22}
        stroke={1.7}
        aria-label={textUnlessEnglish("download_pdf", "pdf Download")}
      />
      <span>{name}</span>
    </a>
  );
}
