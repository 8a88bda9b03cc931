import DOMPurify from "dompurify";

const inline = ["b", "strong", "i", "em", "u", "sup", "sub", "br", "span", "mark"];

export const sanitized = (markup: string) =>
  DOMPurify.sanitize(markup, { ALLOWED_TAGS: inline, ALLOWED_ATTR: [] });

/** A text of the organisation's own that may carry simple markup: emphasis, raised signs, entities. */
export function Markup({ children }: { children: string }) {
  if (!/[<&]/.test(children)) return children;
  // biome-ignore lint/security/noDangerouslySetInnerHtml: this is what the sanitizer is for.
  return <span dangerouslySetInnerHTML={{ __html: sanitized(children) }} />;
}
