/** A broken escape in somebody's link must not stop the page. */
export function decode(value: string): string {
  try {
    return decodeURIComponent(value);
  } catch {
    return value;
  }
}

/** The first parameter of a name, up to a second "="; undefined when it is missing or blank. */
export function textParameter(name: string, query = location.search): string | undefined {
  const pieces = query
    .replace(/^\?/, "")
    .split("&")
    .map((piece) => piece.split("="));
  const value = decode(pieces.find(([key]) => key === name)?.[1] ?? "");
  return value.trim() ? value : undefined;
}

/** Everything after the first "verify=": mail programs add parameters of their own, and the service sorts them out. */
export const activationToken = (query = location.search) => /verify=(.*)$/s.exec(query)?.[1] || undefined;

export const pageName = () => location.pathname.split("/").at(-1) || "index";
