/*
 * Builds one HTML string from the manual's Markdown and has a browser page print it as an A4 PDF
 * into client/public. Styles and pictures are inlined while the string is built, since a page
 * filled by setContent has no folder from which relative paths could load.
 */
import { readFileSync } from "node:fs";
import { resolve } from "node:path";
import type { Browser } from "@playwright/test";
import { manualPath } from "../../client/frame/help/manual";
import { manualMarkup } from "../../client/frame/help/manual-markup";

const title = "Quorvane User Manual";

/**
 * The browser prints the footer apart from the page's own styles, so it brings inline ones, font
 * size included. It fills in the element with the class pageNumber itself.
 */
const footer = `<div style="display: flex; justify-content: space-between; width: 100%; padding: 0 20mm; color: #52646a; font: 8pt sans-serif">
  <span>${title}</span><span class="pageNumber"></span></div>`;

function toHtml(source: string): string {
  // Reading the file here makes a missing picture an error, not a gap.
  const embed = (path: string) =>
    `src="data:image/png;base64,${readFileSync(resolve(source, "..", path), "base64")}"`;
  const styles = readFileSync(resolve(import.meta.dirname, "manual.css"), "utf8");
  const body = manualMarkup(readFileSync(source, "utf8"), embed);
  return `<!doctype html><html lang="en"><title>${title}</title><style>${styles}</style>${body}</html>`;
}

/** Prints docs/manual.md as a tagged PDF with bookmarks. */
export async function printManual(browser: Browser, root: string) {
  const page = await browser.newPage();
  await page.setContent(toHtml(resolve(root, "docs/manual.md")));
  await page.pdf({
    path: resolve(root, "client/public", manualPath),
    format: "A4",
    margin: { top: "18mm", right: "20mm", bottom: "20mm", left: "20mm" },
    printBackground: true,
    displayHeaderFooter: true,
    headerTemplate: "<span></span>",
    footerTemplate: footer,
    tagged: true,
    outline: true,
  });
  console.log(manualPath);
}
