import DOMPurify from "dompurify";

const inline = ["b", "strong", "i", "em", "u", "sup", "sub", "br", "span"];

/** A text of the organisation's own that may carry simple markup: emphasis, raised signs, entities. */
export function Markup({ children }: { children: string }) {
  if (!/[<&]/.test(children)) return children;
  const html = DOMPurify.sanitize(children, { ALLOWED_TAGS: inline, ALLOWED_ATTR: [] });
  // biome-ignore lint/security/noDangerouslySetInnerHtml: this is what the sanitizer is for.
  return <span dangerouslySetInnerHTML={{ __html: html }} />;
}
