import { readFileSync } from "node:fs";
import { resolve } from "node:path";
import type { Browser } from "@playwright/test";
import { Marked } from "marked";
import { manualPath } from "../../client/frame/help/manual";

const title = "Quorvane User Manual";

const footer = `<div style="display: flex; justify-content: space-between; width: 100%; padding: 0 20mm; color: #52646a; font: 8pt sans-serif">
  <span>${title}</span><span class="pageNumber"></span></div>`;

const anchor = (heading: string) => heading.toLowerCase().replace(/\W+/g, "-");

function toHtml(source: string): string {
  const marked = new Marked({
    renderer: {
      heading: ({ depth, text }) => `<h${depth} id="${anchor(text)}">${text}</h${depth}>`,
      // Reading the file here makes a missing picture an error, not a gap.
      image({ href, text }) {
        const picture = readFileSync(resolve(source, "..", decodeURI(href)), "base64");
        return `<span class="figure"><img src="data:image/png;base64,${picture}" alt="${text}"><span aria-hidden="true">${text}</span></span>`;
      },
    },
  });
  const styles = readFileSync(resolve(import.meta.dirname, "manual.css"), "utf8");
  const body = marked.parse(readFileSync(source, "utf8"), { async: false });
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
