/** Printed at two centimetres, more than this only makes the file heavy. */
const longestSide = 1600;

/**
 * A picture as a JPEG made anew: that takes any format the browser reads, and leaves behind what a camera
 * writes into its files about place and owner. Nothing when it is gone or unreadable.
 */
async function loadPicture(address: string): Promise<Uint8Array | undefined> {
  try {
    const answer = await fetch(address);
    if (!answer.ok) return;
    const picture = await createImageBitmap(await answer.blob());
    const scale = Math.min(1, longestSide / Math.max(picture.width, picture.height));
    const canvas = document.createElement("canvas");
    canvas.width = Math.max(1, Math.round(picture.width * scale));
    canvas.height = Math.max(1, Math.round(picture.height * scale));
    const brush = canvas.getContext("2d");
    if (!brush) return;
    // What is transparent would come out black.
    brush.fillStyle = "#ffffff";
    brush.fillRect(0, 0, canvas.width, canvas.height);
    brush.drawImage(picture, 0, 0, canvas.width, canvas.height);
    picture.close();
    const jpeg = await new Promise<Blob | null>((done) => canvas.toBlob(done, "image/jpeg"));
    return jpeg ? new Uint8Array(await jpeg.arrayBuffer()) : undefined;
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
