import { readdirSync, readFileSync, statSync } from "node:fs";
import { join, resolve } from "node:path";

const built = resolve(import.meta.dirname, "../dist/client");

/** In kB. The risk types stand for every plain list screen; the word cloud needs no widget toolkit. */
const aims: Record<string, number> = {
  index: 20.6,
  "pages/voxtrel": 135,
  "pages/messages": 140,
  "pages/riskType": 185,
  "pages/wordcloud": 25,
};

/** As the service sends it; files too small to gain are sent as they are. */
function kilobytesOf(file: string): number {
  const path = join(built, file);
  return (statSync(`${path}.br`, { throwIfNoEntry: false }) ?? statSync(path)).size / 1000;
}

/** What a built page loads before it can show anything, compressed, in kB. */
function weigh(page: string) {
  const html = readFileSync(join(built, `${page}.html`), "utf8");
  const files = [...html.matchAll(/(?:src|href)="[^"]*?\/(assets\/[^"]+\.(?:js|css))"/g)].map(
    ([, file = ""]) => file,
  );
  if (files.length === 0) throw new Error(`Found no scripts in ${page}.html.`);
  const sum = (ending: string) =>
    files.filter((file) => file.endsWith(ending)).reduce((size, file) => size + kilobytesOf(file), 0);
  const [scripts, styles] = [sum(".js"), sum(".css")];
  return { page, all: scripts + styles, scripts, styles, files: files.length, aim: aims[page] };
}

export const weighPages = () =>
  readdirSync(built, { recursive: true, encoding: "utf8" })
    .filter((file) => file.endsWith(".html"))
    .map((file) => weigh(file.replaceAll("\\", "/").replace(/\.html$/, "")));

/** Throws when a built page is heavier than its aim. */
export function checkWeights() {
  const faults = Object.keys(aims)
    .map(weigh)
    .filter(({ all, aim = 0 }) => all > aim)
    .map(({ page, all, aim }) => `${page} loads ${all.toFixed(1)} kB, more than its ${aim} kB.`);
  if (faults.length > 0) throw new Error([...faults, "See `npm run bench weights`."].join("\n"));
}
