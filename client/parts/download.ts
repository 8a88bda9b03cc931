import { attachmentName } from "./attachment";

/** Saves a document. The page stays where it is. */
export function downloadPdf(address: string, name = attachmentName(address)) {
  const link = Object.assign(document.createElement("a"), {
    href: address,
    download: name,
    target: "_blank",
    rel: "noopener",
  });
  link.click();
}
