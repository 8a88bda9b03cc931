import { readdirSync, readFileSync, statSync } from "node:fs";
import { join, resolve } from "node:path";
import { buildClientIfNeeded } from "../build/if-needed";
import { isMain, print } from "./tools";

const built = resolve(import.meta.dirname, "../dist/client");

/** In kB. The risk types stand for every plain list screen. */
const aims: Record<string, number> = {
  index: 20,
  "pages/voxtrel": 135,
  "pages/messages": 140,
  "pages/riskType": 185,
};

/** As the service sends it; files too small to gain are sent as they are. */
function sizeOf(file: string): number {
  const path = join(built, file);
  return (statSync(`${path}.br`, { throwIfNoEntry: false }) ?? statSync(path)).size;
}

function weigh(page: string) {
  const html = readFileSync(join(built, page), "utf8");
  const files = [...html.matchAll(/(?:src|href)="\/CVoxtrelApp\/(assets\/[^"]+\.(?:js|css))"/g)].map(
    ([, file = ""]) => file,
  );
  const sum = (ending: string) =>
    files.filter((file) => file.endsWith(ending)).reduce((size, file) => size + sizeOf(file), 0);
  return { page: page.replace(".html", ""), files: files.length, scripts: sum(".js"), styles: sum(".css") };
}

/** What each page loads before it can show anything, the heaviest first. */
export async function benchWeights() {
  await buildClientIfNeeded();
  const pages = readdirSync(built, { recursive: true, encoding: "utf8" })
    .filter((file) => file.endsWith(".html"))
    .map(weigh)
    .sort((a, b) => b.scripts + b.styles - a.scripts - a.styles);
  const kilobytes = (bytes: number) => (bytes / 1000).toFixed(1);
  const rows = pages.map(({ page, files, scripts, styles }) => [
    page,
    kilobytes(scripts + styles),
    kilobytes(scripts),
    kilobytes(styles),
    files,
    aims[page] ?? "",
  ]);
  print(
    "What each page loads at first, compressed, in kB",
    ["page", "all", "scripts", "styles", "files", "aim"],
    rows,
  );
}

if (isMain(import.meta.url)) await benchWeights();
