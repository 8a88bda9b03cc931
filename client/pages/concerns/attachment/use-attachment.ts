import { useEffect, useRef, useState } from "react";
import { text } from "../../../common/texts/labels";
import {
  acceptedTypes,
  asBase64,
  encodePicture,
  isTooLarge,
  wireName,
} from "../../../parts/encode-attachment";
import { forgetFile, readFile, storeFile } from "./draft-file";

interface Chosen {
  name: string;
  file?: File;
  /** The address of the picture while it is chosen. A document has none. */
  preview?: string;
  /** Base64. It is made as soon as the file is chosen, while the person goes on writing. */
  content: Promise<string>;
  /** Made once: what is sent again must be the same. */
  wireName: string;
  isReady?: boolean;
}

const wrongType = () => text("selectImageOnly", "Please select gif/jpeg/jpg/png/bmp image/pdf formats only.");

/** A file that was chosen before the person left the page, unless it could not be stored. */
function storedFile(draft: string): Chosen | undefined {
  const { name = "", wireName = "", isPicture, content } = readFile(draft) ?? {};
  if (content === undefined) return undefined;
  const preview = isPicture ? `data:image/jpeg;base64,${content}` : undefined;
  return { name, wireName, preview, content: Promise.resolve(content), isReady: true };
}

/**
 * At most one picture or PDF that goes with a text, and is stored with its draft. `refuse` tells why a file was not
 * taken.
 */
export function useAttachment(draft: string, refuse: (message: string) => void) {
  const [chosen, setChosen] = useState(() => storedFile(draft));
  /** The name of a file that could not be stored. */
  const [lost, setLost] = useState(() => (chosen ? undefined : readFile(draft)?.name));
  const current = useRef(chosen);

  const put = (next?: Chosen) => {
    const before = current.current?.preview;
    if (before && before !== next?.preview) URL.revokeObjectURL(before);
    current.current = next;
    setChosen(next);
    setLost(undefined);
  };
  const remove = () => {
    put();
    forgetFile(draft);
  };
  const drop = (message: string) => {
    remove();
    refuse(message);
  };
  useEffect(() => () => URL.revokeObjectURL(current.current?.preview ?? ""), []);

  /** Takes what is on its way. What cannot be read is no picture, whatever its name says. */
  async function take(next: Chosen) {
    put(next);
    const file = { name: next.name, wireName: next.wireName, isPicture: next.preview !== undefined };
    storeFile(draft, file);
    const content = await next.content.catch((error) => void console.log(error));
    if (current.current !== next) return;
    if (!content) return drop(next.file?.size ? wrongType() : text("workbook_empty", "The file is empty."));
    put({ ...next, isReady: true });
    storeFile(draft, { ...file, content });
  }

  async function choose(file: File | undefined) {
    if (!file) return;
    const { name, type } = file;
    // The one chosen before stays.
    if (!acceptedTypes.includes(type)) return refuse(wrongType());
    const isPdf = type === "application/pdf";
    if (isPdf && isTooLarge(file.size))
      return refuse(text("pdf_size_error", "Can not upload PDF, size should be less than 10MB"));
    await take({
      name,
      file,
      preview: isPdf ? undefined : URL.createObjectURL(file),
      content: isPdf ? asBase64(file) : encodePicture(file).then(asBase64),
      wireName: wireName(name, type),
    });
  }

  /** The two fields in which the attachment travels. */
  async function encode() {
    const { content, wireName = "" } = current.current ?? {};
    return { imageData: (await content) ?? "", imageFileName: wireName };
  }
  return { draft, chosen, lost, choose, take, drop, encode, remove };
}

export type Attachment = ReturnType<typeof useAttachment>;
