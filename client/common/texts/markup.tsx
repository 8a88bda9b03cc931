import DOMPurify from "dompurify";

const inline = ["b", "strong", "i", "em", "u", "sup", "sub", "br", "span", "mark"];

/** What editors put around a text is left out. "<Title>" and "<Table 4>" are words. */
const around =
  "a p div font small big s strike del ins center hr img ul ol li table tbody tr td th h1 h2 h3 h4 h5 h6".split(
    " ",
  );
const tags = new Set([...inline, ...around]);

/** Escapes what only looks like markup, such as "<staff>" and "?id=5&registration=open", where browsers read "®". */
const keepText = (markup: string) =>
  markup
    .replace(/&(?!(?:[a-z][a-z\d]*|#\d+|#x[\da-f]+);)/gi, "&amp;")
    .replace(/<(?:\/?([a-z]+\d?)(?=(?:\s[^<>=]*=[^<>]*|\s*\/?)>))?/gi, (start, name?: string) =>
      name && tags.has(name.toLowerCase()) ? start : start.replace("<", "&lt;"),
    );

export const sanitized = (markup: string) =>
  DOMPurify.sanitize(keepText(markup), { ALLOWED_TAGS: inline, ALLOWED_ATTR: [] });

/** A text of the organisation's own that may carry simple markup: emphasis, raised signs, entities. */
export function Markup({ children }: { children: string }) {
  if (!/[<&]/.test(children)) return children;
  // biome-ignore lint/security/noDangerouslySetInnerHtml: this is what the sanitizer is for.
  return <span dangerouslySetInnerHTML={{ __html: sanitized(children) }} />;
}
