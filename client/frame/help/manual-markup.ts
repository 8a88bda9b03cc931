import { Marked } from "marked";

const anchor = (heading: string) => heading.toLowerCase().replace(/\W+/g, "-");

/** The manual's Markdown as HTML, for the printed and the on-screen edition, which find pictures differently. */
export function manualMarkup(markdown: string, pictureAttributes: (path: string) => string): string {
  const marked = new Marked({
    renderer: {
      heading: ({ depth, text }) => `<h${depth} id="${anchor(text)}">${text}</h${depth}>`,
      image: ({ href, text }) =>
        `<span class="figure"><img ${pictureAttributes(decodeURI(href))} alt="${text}"><span aria-hidden="true">${text}</span></span>`,
    },
  });
  return marked.parse(markdown, { async: false });
}
