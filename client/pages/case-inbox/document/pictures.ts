import { redraw } from "../../../parts/picture-drawing";

/** Printed at two centimetres, more than this only makes the file heavy. */
const longestSide = 1600;

/** In any format that the browser reads. Nothing when it is gone or unreadable. */
async function loadPicture(address: string): Promise<Uint8Array | undefined> {
  try {
    const answer = await fetch(address);
    if (!answer.ok) return;
    const picture = await redraw(await answer.blob(), longestSide);
    // Where the browser could not redraw it, it may have a format that documents cannot hold.
    return /jpeg|png/.test(picture.type) ? new Uint8Array(await picture.arrayBuffer()) : undefined;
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
