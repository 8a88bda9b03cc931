import { asBase64 } from "./encode-attachment";

interface Options {
  fileObject: Pick<HTMLInputElement, "files">;
  /** The id of the image element that shows the file. */
  displayDivId: string;
  onSuccess(file: { fileName: string; fileContent: string }): void;
}

/** Reads the chosen file for a request body: as base64, or as a data URL when it is no picture. */
export async function readImageFileService({ fileObject, displayDivId, onSuccess }: Options) {
  const file = fileObject.files?.[0];
  if (!file || !displayDivId) return;
  const base64 = await asBase64(file);
  const dataUrl = `data:${file.type || "application/octet-stream"};base64,${base64}`;
  document.getElementById(displayDivId)?.setAttribute("src", dataUrl);
  if (file.type.startsWith("image/")) return onSuccess({ fileName: file.name, fileContent: base64 });
  if (!navigator.userAgent.includes("Android"))
    return onSuccess({ fileName: file.name, fileContent: dataUrl });
  // Android's gallery hands out pictures without a type, named like "image%3A12".
  const name = file.name.replace("%3A", "_");
  onSuccess({ fileName: name.includes(".") ? name : `${name}.png`, fileContent: base64 });
}
