import { redraw } from "./picture-drawing";

export const acceptedTypes = [
  "image/gif",
  "image/jpeg",
  "image/png",
  "image/jpg",
  "image/bmp",
  "application/pdf",
];

/** Documents travel as they are, so they have a limit: ten megabytes after rounding. */
export const isTooLarge = (bytes: number) => Math.round(bytes / 1024 / 1024) > 10;

/** The file name sent to the service: for a picture, a timestamp with the original extension. */
export function wireName(name: string, type: string, now = Date.now()): string {
  if (type === "application/pdf") return name;
  const ending = /(?:png|PNG|jpeg|JPEG|gif|GIF|bmp|BMP)$/.exec(name)?.[0].toLowerCase();
  return `${now}.${ending ?? "jpeg"}`;
}

/** In a worker: a large picture would block the page for seconds. */
export async function encodePicture(file: Blob, longestSide?: number): Promise<Blob> {
  if (typeof OffscreenCanvas === "undefined") return redraw(file, longestSide);
  const worker = new Worker(new URL("./picture-worker.ts", import.meta.url), { type: "module" });
  try {
    const answer = await new Promise<Blob | string>((resolve) => {
      worker.addEventListener("message", ({ data }) => resolve(data));
      // Some older browsers cannot start the worker.
      worker.addEventListener("error", () => resolve(redraw(file, longestSide)));
      // A phone that is short of memory kills the worker silently. The picture is then sent as it is.
      setTimeout(() => resolve(file), 30_000);
      worker.postMessage([file, longestSide]);
    });
    if (typeof answer === "string") throw new Error(answer);
    return answer;
  } finally {
    worker.terminate();
  }
}

/** Base64 without the header that browsers put before it. */
export const asBase64 = (file: Blob): Promise<string> =>
  new Promise((resolve, reject) => {
    const reader = new FileReader();
    reader.addEventListener("load", () => {
      const address = String(reader.result);
      resolve(address.slice(address.indexOf(",") + 1));
    });
    reader.addEventListener("error", () => reject(reader.error));
    reader.readAsDataURL(file);
  });
