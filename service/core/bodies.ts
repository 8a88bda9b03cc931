/** PostgreSQL stores neither NUL nor half a surrogate pair. */
export const storable = (text: string) => text.replaceAll("\0", "").replace(/\p{Surrogate}/gu, "\ufffd");

/** Deeper than any request of ours; much deeper overflows the stack of whatever walks it. */
const maxDepth = 40;

function cleaned(value: unknown, depth: number, cleanText: (text: string) => string): unknown {
  if (typeof value === "string") return cleanText(value);
  if (typeof value !== "object" || value === null) return value;
  if (depth > maxDepth) throw new RangeError("The body is nested too deeply.");
  if (Array.isArray(value)) return value.map((entry) => cleaned(entry, depth + 1, cleanText));
  return Object.fromEntries(
    Object.entries(value)
      .filter(([key]) => key !== "__proto__")
      .map(([key, entry]) => [cleanText(key), cleaned(entry, depth + 1, cleanText)]),
  );
}

/** A JSON body with only storable texts in it. Throws for what cannot be read. */
export function parseBody(body: string): unknown {
  if (!body.trim()) return {};
  // Unstorable characters reach JSON only as escapes.
  return cleaned(JSON.parse(body), 0, body.includes("\\u") ? storable : (text) => text);
}

/** The validator turns the texts "Infinity" and "1e999" into a number, and then skips its limits. */
export function hasInfinity(value: unknown): boolean {
  if (typeof value === "number") return !Number.isFinite(value);
  return typeof value === "object" && value !== null && Object.values(value).some(hasInfinity);
}
