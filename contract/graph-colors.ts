/** Colours end up in the markup of tooltips, so nothing else may pass for one. */
const isColor = (text: unknown): text is string =>
  typeof text === "string" && /^\s*(#[0-9a-f]{3,8}|[a-z]+)\s*$/i.test(text);

/** The colours of a panel for praise and for complaints, where they are stored in the form of an object. */
export function paletteOf(graphColor: string): Record<"positive" | "negative", string[]> | undefined {
  try {
    const { positive, negative } = JSON.parse(graphColor);
    const isWhole = [positive, negative].every((colors) => colors.length >= 10 && colors.every(isColor));
    return isWhole ? { positive: positive.slice(0, 10), negative: negative.slice(0, 10) } : undefined;
  } catch {
    return undefined;
  }
}

/** The colours of a list such as "#5aaec1,#0f6478,". */
export const listedColors = (graphColor: string) => graphColor.split(",").filter(isColor);

/** Whether a panel can be drawn with all that the text says. */
export const isColorText = (graphColor: string) =>
  paletteOf(graphColor) !== undefined ||
  graphColor.split(",").every((color) => color.trim() === "" || isColor(color));
