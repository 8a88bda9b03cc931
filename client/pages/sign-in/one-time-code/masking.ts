/** Enough of an address or number to know it by, and no more. */
export function transformEntry(item: string, type: "email" | "phone"): string {
  if (type === "email") {
    const at = item.includes("@") ? item.indexOf("@") : item.length;
    return hideMiddle(item.slice(0, at), 1, 1) + item.slice(at);
  }
  if (type === "phone") return hideMiddle(item.replace(/[^0-9]/g, ""), 1, 3);
  throw new Error(`Undefined type: ${type}`);
}

function hideMiddle(text: string, atStart: number, atEnd: number): string {
  const hidden = text.length - atStart - atEnd;
  if (hidden <= 0) return text;
  return text.slice(0, atStart) + "*".repeat(hidden) + text.slice(-atEnd);
}
