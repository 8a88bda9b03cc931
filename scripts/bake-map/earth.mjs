/*
 * Turns a picture of the earth with evenly spaced latitudes into a square one in the Mercator
 * projection and writes it as earth.webp. Columns stay as they are; each target row is blended
 * from two source rows.
 */
import { library, sourceFile, write } from "./sources.mjs";

const { createCanvas, loadImage } = await library("@napi-rs/canvas");

/** The earth's picture, stretched row by row to the map's projection. */
export async function bakeEarth() {
  const picture = await loadImage(sourceFile("three-globe/example/img/earth-blue-marble.jpg"));
  const { width: size, height } = picture;
  const canvas = createCanvas(size, size);
  const context = canvas.getContext("2d");
  context.drawImage(picture, 0, 0);
  const from = context.getImageData(0, 0, size, height).data;
  const to = context.createImageData(size, size);
  const pixels = to.data;
  const rowLength = size * 4;
  for (let y = 0; y < size; y++) {
    // The inverse of the projection, taken at the middle of the row.
    const latitude = Math.atan(Math.sinh(Math.PI * (1 - (2 * (y + 0.5)) / size)));
    // The equator gives height / 2 - 0.5, halfway between the two middle rows. The map ends near
    // 85 degrees, so neither source row leaves the picture.
    const row = (0.5 - latitude / Math.PI) * height - 0.5;
    const start = Math.floor(row) * rowLength;
    const share = row % 1;
    for (let i = 0; i < rowLength; i++)
      pixels[y * rowLength + i] = from[start + i] * (1 - share) + from[start + rowLength + i] * share;
  }
  context.putImageData(to, 0, 0);
  write("earth.webp", await canvas.encode("webp", 72));
}
