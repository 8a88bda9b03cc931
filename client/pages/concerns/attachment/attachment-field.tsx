import { IconCamera, IconFileTypePdf, IconPaperclip, IconTrash } from "@tabler/icons-react";
import { type ReactNode, useEffect, useRef, useState } from "react";
import { phone } from "../../../common/phone";
import { restoreFocus } from "../../../common/screen/restore-focus";
import { text } from "../../../common/texts/labels";
import { acceptedTypes } from "../../../parts/encode-attachment";
import { IconButton } from "../../../parts/icon-button";
import "./attachment-field.css";
import type { Attachment } from "./use-attachment";
import { useCamera } from "./use-camera";

/** For a text that is too long for its field. */
export const longerAsDocument = () => text("text_longerAsDocument", "You can attach a longer one as a PDF.");

interface Props {
  attachment: Attachment;
  /** What may be attached, line by line. */
  note: string[];
  /** Width and height of the preview after a click on it. */
  enlarged: [number, number];
  onRemove(): void;
  /** Stands in for the choice of a file. */
  children?: ReactNode;
  /** Names under which product analytics counts clicks. */
  uploadName?: string;
  removeName?: string;
}

function Preview({ attachment, enlarged, onRemove, removeName }: Props) {
  const [isLarge, setLarge] = useState(false);
  const { chosen } = attachment;
  if (!chosen) return null;
  const [width, height] = isLarge ? enlarged : [100, 75];
  return (
    <div id="previewImageDivId" className="attachment-preview">
      {chosen.preview ? (
        <button
          type="button"
          className="attachment-thumb"
          style={{ width, height, cursor: isLarge ? "zoom-out" : "zoom-in" }}
          aria-label={
            isLarge ? text("attachment_smaller", "Show smaller") : text("attachment_larger", "Show larger")
          }
          onClick={() => setLarge(!isLarge)}
        >
          <img id="previewImage" src={chosen.preview} alt="" />
        </button>
      ) : (
        <IconFileTypePdf
          id="previewImage"
          size={44}
          stroke={1.3}
          aria-label={text("attachment_pdf", "upload_pdf")}
        />
      )}
      <span className="attachment-name" role="status">
        {chosen.isReady ? chosen.name : text("attachment_preparing", "Preparing your file ...")}
      </span>
      <IconButton
        icon={IconTrash}
        label={text("attachment_remove", "Remove Image")}
        color="var(--alert)"
        data-button-name={removeName}
        onClick={onRemove}
      />
    </div>
  );
}

function UploadButton({ note, event, onClick }: { note: string[]; event?: string; onClick(): void }) {
  return (
    <button
      type="button"
      id="fileBrowserUpload"
      className="attachment-upload"
      data-button-name={event}
      onClick={onClick}
    >
      <IconPaperclip size={22} stroke={1.7} aria-hidden="true" />
      <span>
        {text("default_uploadimage_pdf", "Upload image / PDF")}
        {note.map((line) => (
          <small key={line}>{line}</small>
        ))}
      </span>
    </button>
  );
}

/** The file field of an Android application offers files alone. */
function CameraButton({ attachment }: Pick<Props, "attachment">) {
  const attach = (picture: string) => {
    const bytes = Uint8Array.from(atob(picture), (sign) => sign.charCodeAt(0));
    void attachment.choose(new File([bytes], "photo.jpeg", { type: "image/jpeg" }));
  };
  // Not among the phone's other pictures, which others may see, too.
  const takePhoto = useCamera(attachment.draft, attach, false);
  return (
    <button type="button" className="attachment-upload" onClick={takePhoto}>
      <IconCamera size={22} stroke={1.7} aria-hidden="true" />
      {text("default_takephoto", "Take Photo")}
    </button>
  );
}

/** Takes one picture or PDF and shows it. A second file replaces the first. */
export function AttachmentField(props: Props) {
  const { attachment, note, uploadName, children } = props;
  const { chosen, lost } = attachment;
  const input = useRef<HTMLInputElement>(null);
  const hasFile = Boolean(chosen);
  useEffect(() => {
    if (!hasFile) return;
    return () => {
      // The button that removed the file has gone with it.
      restoreFocus(document.getElementById("fileBrowserUpload"));
    };
  }, [hasFile]);
  return (
    <div className="attachment-field">
      <input
        ref={input}
        id="fileInput"
        type="file"
        accept={acceptedTypes.join()}
        hidden
        onChange={({ currentTarget }) => {
          const file = currentTarget.files?.[0];
          // So that the same file can be chosen again, also where it is refused.
          currentTarget.value = "";
          void attachment.choose(file);
        }}
      />
      <Preview {...props} />
      {lost !== undefined && (
        <p className="attachment-lost" role="alert">
          <b>{lost}</b> {text("attachment_lost", "This file could not be kept. Please attach it again.")}
        </p>
      )}
      {children ? (
        !chosen && children
      ) : (
        <>
          {phone().platform === "android" && <CameraButton attachment={attachment} />}
          <UploadButton
            note={
              chosen
                ? [text("attachment_replaces", "Only one file can be sent. Another one replaces it.")]
                : note
            }
            event={uploadName}
            onClick={() => input.current?.click()}
          />
        </>
      )}
    </div>
  );
}
