import { redraw } from "./picture-drawing";

self.addEventListener("message", async ({ data }: MessageEvent<Blob>) => {
  self.postMessage(await redraw(data).catch((error) => String(error)));
});
