import { phone } from "../common/phone";
import { showDialog } from "../common/screen/dialogs";
import { element } from "../common/screen/element";
import { isApplication } from "../common/stores";
import { text } from "../common/texts/labels";
import { attachmentName, lastSegment } from "./attachment";
import { asBase64 } from "./encode-attachment";

/** Writes base64 content among the person's files on the phone, and says where. */
export async function saveToDownloads(name: string, content: string) {
  const path = await phone().saveFile(name, content);
  if (!path) return;
  await showDialog({
    id: "message-div",
    textId: "lblMsgSend",
    message: text("msg_file_download", "File Downloaded successfully"),
    hint: text("download_place", 'You find it in the app "Files": {path}', { path }),
    mark: "done",
  });
}

/** The page fetches the document itself: the phone's own transfer would come without the person's session. */
async function saveOnPhone(address: string, name: string) {
  try {
    const response = await fetch(address);
    if (!response.ok) throw new Error(String(response.status));
    await saveToDownloads(name, await asBase64(await response.blob()));
  } catch (error) {
    alert(`${text("download_source", "download error source")} ${address}`);
    alert(`${text("download_target", "download error target")} ${name}`);
    alert(`${text("download_code", "upload error code")}${(error as Error).message}`);
  }
}

/** Saves a document. The page stays where it is. */
export function downloadPdf(address: string) {
  const download = attachmentName(address);
  if (isApplication) void saveOnPhone(address, download);
  else element("a", { href: address, download, target: "_blank", rel: "noopener" }).click();
}

/** Saves an export under the last piece of its address. Safari ignores a link that was not clicked by hand. */
export function downloadFile(address: string) {
  const { userAgent } = navigator;
  if (isApplication) void saveOnPhone(address, lastSegment(address));
  else if (/ipad|iphone|safari/i.test(userAgent) && !userAgent.includes("Chrome")) location.assign(address);
  else element("a", { href: address, download: lastSegment(address) }).click();
}

/** Opens a file of the service in a tab, from where the browser saves it. */
export function openFile(address: string) {
  if (isApplication) void saveOnPhone(address, lastSegment(address));
  else window.open(address, "_blank", "noopener");
}

export async function downloadBlob(content: Blob, name: string) {
  if (isApplication) return saveToDownloads(name, await asBase64(content));
  const href = URL.createObjectURL(content);
  element("a", { href, download: name }).click();
  // The browser reads the content after the click has returned.
  setTimeout(() => URL.revokeObjectURL(href), 60_000);
}
