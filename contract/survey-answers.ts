/**
 * The encoding of answers: entries are joined by "|" and their fields by "~". Where somebody typed one of these characters,
 * or a backslash, a backslash stands before it; every other text travels as it is.
 */
const escaped = (field: string) => field.replace(/[\\|~]/g, "\\$&");

export const joinAnswers = (entries: string[][]): string =>
  entries.map((fields) => fields.map(escaped).join("~")).join("|");

export function splitAnswers(answers: string): string[][] {
  const entries = answers ? [[""]] : [];
  for (const [part, sign] of answers.matchAll(/\\[\\|~]|[^\\|~]+|\\|([|~])/g)) {
    const fields = entries.at(-1) ?? [];
    if (sign === "|") entries.push([""]);
    else if (sign === "~") fields.push("");
    else fields.push(fields.pop() + part.replace(/^\\(?=[\\|~])/, ""));
  }
  return entries;
}
