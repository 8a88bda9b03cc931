/** The canvas size limit of older phones. */
const mostPixels = 16_777_216;

type Surface = HTMLCanvasElement | OffscreenCanvas;

function surface(width: number, height: number): Surface {
  if (typeof OffscreenCanvas !== "undefined") return new OffscreenCanvas(width, height);
  return Object.assign(document.createElement("canvas"), { width, height });
}

const asJpeg = (canvas: Surface): Promise<Blob | null> =>
  "convertToBlob" in canvas
    ? canvas.convertToBlob({ type: "image/jpeg", quality: 0.5 })
    : new Promise((resolve) => canvas.toBlob(resolve, "image/jpeg", 0.5));

async function drawn(picture: ImageBitmap, scale: number): Promise<Blob | undefined> {
  const [width, height] = [Math.round(picture.width * scale), Math.round(picture.height * scale)];
  const canvas = surface(width, height);
  const context = canvas.getContext("2d") as CanvasRenderingContext2D | null;
  if (!context) return undefined;
  // Transparent areas would turn black in a JPEG.
  context.fillStyle = "#fff";
  context.fillRect(0, 0, width, height);
  context.drawImage(picture, 0, 0, width, height);
  const blob = await asJpeg(canvas).catch(() => null);
  return blob?.type === "image/jpeg" && blob.size > 0 ? blob : undefined;
}

/** Browsers that resist fingerprinting, such as the Tor Browser, give back noise in place of what was drawn. */
function givesNoise(): boolean {
  const context = surface(1, 1).getContext("2d") as CanvasRenderingContext2D | null;
  if (!context) return false;
  context.fillStyle = "#7f7f7f7f";
  context.fillRect(0, 0, 1, 1);
  // Some others change each value a little, which nobody sees.
  return context.getImageData(0, 0, 1, 1).data.some((value) => Math.abs(value - 127) > 8);
}

/**
 * Re-encodes a picture as JPEG at quality 0.5, which drops all metadata, with sides of at most so many pixels. Where the
 * browser gives back noise, the file stays as it is, and the service removes its metadata. Throws when the file is no
 * picture.
 */
export async function redraw(file: Blob, longestSide = Number.POSITIVE_INFINITY): Promise<Blob> {
  const picture = await createImageBitmap(file);
  if (givesNoise()) {
    picture.close();
    return file;
  }
  const pixels = picture.width * picture.height;
  const scale = Math.min(1, longestSide / Math.max(picture.width, picture.height));
  const whole = await drawn(picture, scale);
  const blob = whole ?? (await drawn(picture, Math.min(scale, Math.sqrt(mostPixels / pixels))));
  picture.close();
  if (!blob) throw new Error("This device could not draw the picture.");
  return blob;
}
