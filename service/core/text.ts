/** Decodes a URI component and drops NUL. Text that was never encoded, such as "100%", is returned as it is. */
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
