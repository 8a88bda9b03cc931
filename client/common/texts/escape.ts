const entities: Record<string, string> = { "&": "&amp;", "\u00a0": "&nbsp;", "<": "&lt;", ">": "&gt;" };

/**
 * Markup that shows exactly this text, for the few places that React does not draw. Not for attributes: quotes
 * stay as they are.
 */
export const sanitizeHTML = (text: string | number | null) =>
  String(text ?? "")
    .replace(/[&\u00a0<>]/g, (sign) => entities[sign] ?? sign)
    .replace(/\r\n|\r|\n/g, "<br>");
