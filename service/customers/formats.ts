/** "2024-03-09" as "03/09/2024": the form of every date on the customer screens. */
export const shownDay = (day: string | null | undefined) =>
  day ? `${day.slice(5, 7)}/${day.slice(8, 10)}/${day.slice(0, 4)}` : "";

/** The reverse of `shownDay`; nothing for a text that is no real date. */
export function parsedDay(shown: string): string | undefined {
  const [, month = "", date = "", year] = /^(\d{1,2})\/(\d{1,2})\/([1-9]\d{3})$/.exec(shown.trim()) ?? [];
  const day = `${year}-${month.padStart(2, "0")}-${date.padStart(2, "0")}`;
  return new Date(day).toJSON()?.startsWith(day) ? day : undefined;
}

export const shownAmount = (amount: number | null) => amount?.toFixed(2) ?? "";
export const shownGender = (gender: "M" | "F" | null) => (gender ? { M: "Male", F: "Female" }[gender] : "");
export const maskedIdentity = (digits: string | null) => (digits ? `XXX-XX-${digits.slice(-4)}` : "");

export const fullNameOf = (named: { firstName: string; middleName?: string; lastName: string }) =>
  [named.firstName, named.middleName, named.lastName].filter(Boolean).join(" ");
