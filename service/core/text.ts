/**
 * Text that a page sent encoded as a URI component. What was never encoded, such as a bare "100%", stays as it is.
 * The database takes no NUL.
 */
export function decodedText(sent: string): string {
  try {
    return decodeURIComponent(sent).replaceAll("\0", "");
  } catch {
    return sent;
  }
}

/** For `ilike`: finds the words anywhere, and "%" and "_" as themselves. */
export const containing = (words: string) => `%${words.replace(/[\\%_]/g, "\\$&")}%`;

export const flag = (yes: boolean) => (yes ? ("Y" as const) : ("N" as const));

export const escapeMarkup = (text: string) => text.replace(/[&<>"']/g, (sign) => `&#${sign.charCodeAt(0)};`);
