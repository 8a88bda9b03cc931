/*
 * Runs `redraw` in a worker: a message carries its argument list, and the reply is the Blob, or
 * the error as a string.
 */
import { redraw } from "./picture-drawing";

self.addEventListener("message", async ({ data }: MessageEvent<Parameters<typeof redraw>>) => {
  self.postMessage(await redraw(...data).catch((error) => String(error)));
});
