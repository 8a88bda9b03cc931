/*
 * Brings the client build up to date, then weighs its pages and prints one table row for each,
 * sorted by total size. A page without an aim gets an empty last cell.
 */
import { buildClientIfNeeded } from "../build/if-needed";
import { weighPages } from "../build/weights";
import { print } from "./tools";

/** What each page loads before it can show anything, the heaviest first. */
export async function benchWeights() {
  // The weighing reads the finished files in dist/client, so the build has to be over first.
  await buildClientIfNeeded();
  const rows = weighPages()
    .sort((a, b) => b.all - a.all)
    .map(({ page, all, scripts, styles, files, aim }) => [
      page,
      ...[all, scripts, styles].map((kilobytes) => kilobytes.toFixed(1)),
      files,
      aim ?? "",
    ]);
  print(
    "What each page loads at first, compressed, in kB",
    ["page", "all", "scripts", "styles", "files", "aim"],
    rows,
  );
}
