import { shownDay as asMonthDayYear } from "../core/days";

export const shownDay = (day: string | null | undefined) => asMonthDayYear(day ?? "");

export const shownAmount = (amount: number | null) => amount?.toFixed(2) ?? "";
export const shownGender = (gender: "M" | "F" | null) => (gender ? { M: "Male", F: "Female" }[gender] : "");
export const maskedIdentity = (digits: string | null) => (digits ? `XXX-XX-${digits.slice(-4)}` : "");

export const fullNameOf = (named: { firstName: string; middleName?: string; lastName: string }) =>
  [named.firstName, named.middleName, named.lastName].filter(Boolean).join(" ");
