import DOMPurify from "dompurify";

const inline = ["b", "strong", "i", "em", "u", "sup", "sub", "br", "span", "mark"];

const isTag = (name: string) => !(document.createElement(name) instanceof HTMLUnknownElement);

/** Escapes what only looks like markup, such as "<staff>" and "?id=5&registration=open", where browsers read "®". */
const keepText = (markup: string) =>
  markup
    .replace(/&(?!(?:[a-z][a-z\d]*|#\d+|#x[\da-f]+);)/gi, "&amp;")
    .replace(/<(?:\/?([a-z]+\d?)(?=(?:[\s/][^<>]*)?>))?/gi, (start, name?: string) =>
      name && isTag(name) ? start : start.replace("<", "&lt;"),
    );

export const sanitized = (markup: string) =>
  DOMPurify.sanitize(keepText(markup), { ALLOWED_TAGS: inline, ALLOWED_ATTR: [] });

/** A text of the organisation's own that may carry simple markup: emphasis, raised signs, entities. */
export function Markup({ children }: { children: string }) {
  if (!/[<&]/.test(children)) return children;
  // biome-ignore lint/security/noDangerouslySetInnerHtml: this is what the sanitizer is for.
  return <span dangerouslySetInnerHTML={{ __html: sanitized(children) }} />;
}
