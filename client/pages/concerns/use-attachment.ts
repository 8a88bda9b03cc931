import { useEffect, useRef, useState } from "react";
import { text } from "../../common/labels";
import { acceptedTypes, asBase64, encodePicture, isTooLarge, wireName } from "../../parts/encode-attachment";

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

/** At most one picture or PDF that goes with a text. `refuse` tells why a file was not taken. */
export function useAttachment(refuse: (message: string) => void) {
  const [chosen, setChosen] = useState<Chosen>();
  const current = useRef<Chosen>(undefined);

  const put = (next?: Chosen) => {
    const before = current.current?.preview;
    if (before && before !== next?.preview) URL.revokeObjectURL(before);
    current.current = next;
    setChosen(next);
  };
  const drop = (message: string) => {
    put();
    refuse(message);
  };
  useEffect(() => () => URL.revokeObjectURL(current.current?.preview ?? ""), []);

  /** Takes what is on its way. What cannot be read is no picture, whatever its name says. */
  async function take(next: Chosen) {
    put(next);
    const isReady = await next.content.then(
      () => true,
      (error) => console.log(error),
    );
    if (current.current !== next) return;
    if (isReady) put({ ...next, isReady });
    else drop(wrongType());
  }

  async function choose(file: File | undefined) {
    if (!file) return;
    const { name, type } = file;
    if (!acceptedTypes.includes(type)) return drop(wrongType());
    const isPdf = type === "application/pdf";
    if (isPdf && isTooLarge(file.size))
      return drop(text("pdf_size_error", "Can not upload PDF, size should be less than 10MB"));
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
  return { chosen, choose, take, drop, encode, remove: () => put() };
}

export type Attachment = ReturnType<typeof useAttachment>;
