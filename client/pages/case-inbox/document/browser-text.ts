/** Emoji, and scripts for which no font comes along, are drawn by the browser and printed as small pictures. */
const sharpness = 4;

function brush(size: number) {
  const canvas = document.createElement("canvas");
  const context = canvas.getContext("2d");
  if (!context) throw new Error("The browser gives no canvas.");
  const font = `${size * sharpness}px "Times New Roman", Times, serif`;
  context.font = font;
  return { canvas, context, font };
}

export const browserWidth = (text: string, size: number) =>
  brush(size).context.measureText(text).width / sharpness;

export interface DrawnText {
  /** A data address. */
  png: string;
  width: number;
  height: number;
  /** From the top down to the line that the text stands on. */
  ascent: number;
}

export function drawText(text: string, size: number, color: string): DrawnText {
  const { canvas, context, font } = brush(size);
  const width = browserWidth(text, size);
  canvas.width = Math.ceil(width * sharpness);
  canvas.height = Math.ceil(size * 1.5 * sharpness);
  // Another size takes the settings back.
  Object.assign(context, { font, fillStyle: color });
  context.fillText(text, 0, size * 1.1 * sharpness);
  return {
    png: canvas.toDataURL("image/png"),
    width: canvas.width / sharpness,
    height: canvas.height / sharpness,
    ascent: size * 1.1,
  };
}
