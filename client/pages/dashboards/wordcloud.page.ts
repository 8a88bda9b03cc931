/*
 * Draws a word cloud as an SVG, with words and counts requested for the selection that the
 * surrounding frame carries as JSON in its data attributes. content() settles on either that
 * drawing or a plain text, and the last statement appends whichever it gets to a new main element.
 * The order of the words matters, because cloudOf takes the first one as the most frequent.
 */
import CloudLayout from "d3-cloud";
import { startPage } from "../../common/navigation/start-page";
import { Refused } from "../../common/request";
import { element } from "../../common/screen/element";
import { text } from "../../common/texts/labels";
import { palette } from "../../parts/chart/palette";
import { request } from "./requests";
import classes from "./wordcloud.module.css";

const font = "sans-serif";
/**
 * SVG elements need their namespace: createElement would make unknown HTML elements, which are not
 * drawn as graphics.
 */
const svgElement = (name: string, attributes: Record<string, string | number>) => {
  const made = document.createElementNS("http://www.w3.org/2000/svg", name);
  for (const [key, value] of Object.entries(attributes)) made.setAttribute(key, String(value));
  return made;
};

/** Laid out once in the frame's proportions, and scaled from then on. */
function cloudOf(words: { word: string; count: number }[]) {
  const layout = new CloudLayout()
    .size([innerWidth || 480, innerHeight || 280])
    .overflow(true)
    .random(() => 0.5);
  // The words must come with the highest count first, or later ones would grow beyond 48.
  const most = words[0]?.count ?? 1;
  const placed = words.flatMap(({ word, count }) => {
    // Sizes run from 10 to 48. With a highest count of 100, a count of 25 gives 10 + 38 * 0.33,
    // about 22.5.
    const size = 10 + 38 * (count / most) ** 0.8;
    const sprite = layout.getSprite(word, { font, weight: 600, size, padding: 3, datum: count });
    // A word without a sprite or a place becomes an empty array, which flatMap drops.
    return (sprite && layout.place(sprite, { x: 0, y: 0 })) ?? [];
  });
  const [min, max] = layout.bounds() ?? [];
  const viewBox = min && max ? [min.x, min.y, max.x - min.x, max.y - min.y].join(" ") : "";
  const svg = svgElement("svg", {
    viewBox,
    "text-anchor": "middle",
    "font-family": font,
    "font-weight": 600,
  });
  for (const [i, { text: word, x, y, size, datum }] of placed.entries()) {
    const shown = svgElement("text", { x, y, "font-size": size, fill: palette[i % palette.length] ?? "" });
    shown.append(word, Object.assign(svgElement("title", {}), { textContent: `${word}: ${datum}` }));
    svg.append(shown);
  }
  return svg;
}

/** Stands in a panel's frame, which carries the dashboard's selection. */
async function content(): Promise<Element | string> {
  const selection = (frameElement as HTMLElement | null)?.dataset.selection;
  try {
    const { words } = selection
      ? await request("restChartWsUrl", "loadWordCloud", JSON.parse(selection))
      : { words: [] };
    return words.length > 0 ? cloudOf(words) : text("default_norecordsfount", "No Records Found");
  } catch (error) {
    // Other failures reject the promise, and nothing is appended.
    if (!(error instanceof Refused)) throw error;
    return error.message;
  }
}

const root = startPage();
void content().then((shown) => root.appendChild(element("main", { className: classes.cloud })).append(shown));
