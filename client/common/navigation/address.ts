/** Reads a parameter of an address: the first of its name, up to a second "=". True when it has no value. */
function getUrlParameter(name: string, query = location.search): string | true | undefined {
  for (const piece of query.replace(/^\?/, "").split("&")) {
    const [key, value] = piece.split("=");
    if (key === name) return value === undefined ? true : decode(value);
  }
  return undefined;
}

/** A broken escape in somebody's link must not stop the page. */
export function decode(value: string): string {
  try {
    return decodeURIComponent(value);
  } catch {
    return value;
  }
}

/** The parameter's value, or undefined when it is missing or blank. */
export function textParameter(name: string, query?: string): string | undefined {
  const value = getUrlParameter(name, query);
  return typeof value === "string" && value.trim() ? value : undefined;
}

/** Everything after the first "verify=": mail programs add parameters of their own, and the service sorts them out. */
export const activationToken = (query = location.search) => /verify=(.*)$/s.exec(query)?.[1] || undefined;

export const pageName = () => location.pathname.split("/").at(-1) || "index";
