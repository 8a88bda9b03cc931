import { showDialog } from "../common/dialogs";
import { element } from "../common/element";
import { text } from "../common/labels";
import { phone } from "../common/phone";
import { attachmentName, lastSegment } from "./attachment";
import { asBase64 } from "./encode-attachment";

/** Writes base64 content to the phone's downloads and says so. */
export async function saveToDownloads(name: string, content: string) {
  if (!(await phone().saveFile(name, content))) return;
  const message = text("msg_file_download", "File Downloaded successfully");
  await showDialog({ id: "message-div", textId: "lblMsgSend", message, mark: "done" });
}

/** The page fetches the document itself: the phone's own transfer would come without the person's session. */
async function saveOnPhone(address: string, name: string) {
  const isAndroid = phone().platform === "android";
  const target = isAndroid ? name : encodeURIComponent(lastSegment(address));
  try {
    const response = await fetch(address);
    if (!response.ok) throw new Error(String(response.status));
    await saveToDownloads(target, await asBase64(await response.blob()));
  } catch (error) {
    if (!isAndroid) return console.log(address, target, error);
    alert(`${text("download_source", "download error source")} ${address}`);
    alert(`${text("download_target", "download error target")} ${target}`);
    alert(`${text("download_code", "upload error code")}${(error as Error).message}`);
  }
}

/** Saves a document. The page stays where it is. */
export function downloadPdf(address: string) {
  const download = attachmentName(address);
  if (phone().platform !== "web") void saveOnPhone(address, download);
  else element("a", { href: address, download, target: "_blank", rel: "noopener" }).click();
}

/** Saves an export under the last piece of its address. Safari ignores a link that was not clicked by hand. */
export function downloadFile(address: string) {
  const { userAgent } = navigator;
  if (phone().platform !== "web") void saveOnPhone(address, lastSegment(address));
  else if (/ipad|iphone|safari/i.test(userAgent) && !userAgent.includes("Chrome")) location.assign(address);
  else element("a", { href: address, download: lastSegment(address) }).click();
}

export function downloadBlob(content: Blob, name: string) {
  const href = URL.createObjectURL(content);
  element("a", { href, download: name }).click();
  // The browser reads the content after the click has returned.
  setTimeout(() => URL.revokeObjectURL(href), 60_000);
}
