import { redraw } from "../../../parts/picture-drawing";

/** Printed at two centimetres, more than this only makes the file heavy. */
const longestSide = 1600;

/** In any format that the browser reads. Nothing when it is gone or unreadable. */
async function loadPicture(address: string): Promise<Uint8Array | undefined> {
  try {
    const answer = await fetch(address);
    if (!answer.ok) return;
    const jpeg = await redraw(await answer.blob(), longestSide);
    return new Uint8Array(await jpeg.arrayBuffer());
  } catch {
    return;
  }
}

/** One after another: several large photographs at once are too much for a small machine. */
export async function loadPictures(addresses: string[]): Promise<Map<string, Uint8Array>> {
  const loaded = new Map<string, Uint8Array>();
  for (const address of addresses) {
    const picture = await loadPicture(address);
    if (picture) loaded.set(address, picture);
  }
  return loaded;
}
