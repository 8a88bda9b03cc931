/*
 * Turns stored customer values into display texts, where a missing value becomes an empty string
 * instead of "null".
 */
import { shownDay as dayAsText } from "../core/dates";

/** The customers' pages are in English. */
export const shownDay = (day: string | null | undefined) => (day ? dayAsText(day, 1) : "");

/**
 * Zero still shows as "0.00", because only null falls through to the empty string.
 */
export const shownAmount = (amount: number | null) => amount?.toFixed(2) ?? "";
export const genderWords = { M: "Male", F: "Female" };
export const shownGender = (gender: "M" | "F" | null) => (gender ? genderWords[gender] : "");
/**
 * Four digits or fewer are shown whole: "4321" gives "XXX-XX-4321".
 */
export const maskedIdentity = (digits: string | null) => (digits ? `XXX-XX-${digits.slice(-4)}` : "");

export const fullNameOf = (named: { firstName: string; middleName?: string; lastName: string }) =>
  [named.firstName, named.middleName, named.lastName].filter(Boolean).join(" ");
