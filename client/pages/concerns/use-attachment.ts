import { useEffect, useRef, useState } from "react";
import { text } from "../../common/labels";
import { acceptedTypes, asBase64, encodePicture, isTooLarge, wireName } from "../../parts/encode-attachment";

interface Chosen {
  name: string;
  type: string;
  /** Shows the picture while it is chosen. A document has none. */
  preview?: string;
  /** What will travel. It is made as soon as the file is chosen, while the person goes on writing. */
  content: Promise<Blob>;
  isReady: boolean;
}

const wrongType = () => text("selectImageOnly", "Please select image only.");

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

  async function choose(file: File | undefined) {
    if (!file) return;
    const { name, type } = file;
    if (!acceptedTypes.includes(type)) return drop(wrongType());
    const isPdf = type === "application/pdf";
    if (isPdf && isTooLarge(file.size))
      return drop(text("pdf_size_error", "Cannot upload pdf, size should be less than 10MB"));
    // A copy: the file may be gone from the device by the time it is sent.
    const content = isPdf ? file.arrayBuffer().then((bytes) => new Blob([bytes])) : encodePicture(file);
    const preview = isPdf ? undefined : URL.createObjectURL(file);
    const next = { name, type, preview, content, isReady: false };
    put(next);
    const problem = await content.then(
      () => undefined,
      (error) => error,
    );
    if (current.current !== next) return;
    if (!problem) return put({ ...next, isReady: true });
    console.log(problem);
    drop(wrongType());
  }

  /** The two fields in which the attachment travels. */
  async function encode() {
    if (!current.current) return { imageData: "", imageFileName: "" };
    const { content, name, type } = current.current;
    return { imageData: await asBase64(await content), imageFileName: wireName(name, type) };
  }

  return { chosen, choose, encode, remove: () => put() };
}

export type Attachment = ReturnType<typeof useAttachment>;
