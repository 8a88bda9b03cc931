import { typedPlainly } from "./typed-text";

/** What counts as a person's name, a mail address and a phone number, on the pages and in the service alike. */

const maxNameLength = 100;

/** Names may be in any script, with the signs that people write in them. They hold at least one visible letter. */
export const isPersonName = (typed: string) =>
  typed.length <= maxNameLength &&
  !/\p{Cc}/u.test(typed) &&
  /(?!\p{Default_Ignorable_Code_Point})\p{L}/u.test(typed);

/**
 * A typed address as it is stored. One that is copied from a list or a contact often has invisible signs around it, and
 * Japanese keyboards type wide letters and signs.
 */
export const plainAddress = (typed: string) =>
  typed
    .replace(/[\p{Cf}\p{Default_Ignorable_Code_Point}\u2800]/gu, "")
    .replace(/[！-～]/g, (sign) => sign.normalize("NFKC"))
    .trim();

/** Ask this before telling whether a name is in use: who has an address is told to its owner alone. */
export const isAddress = (typed: string) => plainAddress(typed).includes("@");

/**
 * One mailbox: nothing that a mail program would read as a second recipient or header. With "İ", PostgreSQL would take it
 * for the one with "i", which is somebody else's.
 */
export function isMailbox(typed: string): boolean {
  const address = plainAddress(typed);
  return (
    address.length <= 254 &&
    !address.includes("İ") &&
    /^[^\s\p{Cc}@,;:<>()[\]\\"]+@(?:[\p{L}\p{M}\d-]+\.)+[\p{L}\p{M}\d-]{2,}$/u.test(address)
  );
}

/** Japanese keyboards type digits and signs of another width, and a long vowel's sign for the hyphen. */
export const plainNumber = (typed: string) => typedPlainly(typed.normalize("NFKC").replaceAll("ー", "-"));

export const digitsOf = (typed: string) => plainNumber(typed).replace(/\D/g, "");

/** Digits with the signs that people write between them, and "+" before a country code. */
export const isPhoneNumber = (typed: string) =>
  /^\(?\+?[\d ()./-]{1,39}$/.test(plainNumber(typed)) && /^\d{5,15}$/.test(digitsOf(typed));

export const hasCountryCode = (typed: string) => /^\D*\+/.test(plainNumber(typed));

/** Leaves out what no phone number holds, and what stands before the "+", such as an invisible sign or a label. */
export const phoneSigns = (typed: string) =>
  plainNumber(typed)
    .replace(/^\D*?(?=\(?\+)/, "")
    .replace(/[^\d+ ()./-]/g, "");

/** The service leaves out what does not belong behind a country code, such as a first zero. */
export function withCountryCode(countryCode: string, typed: string) {
  const digits = digitsOf(typed);
  if (hasCountryCode(typed)) return `+${digits}`;
  return digits.startsWith("00") ? `+${digits.slice(2)}` : `+${countryCode}${digits}`;
}

/**
 * Puts the digits into a mask such as "(999) 999-9999". A number with a country code stays as it was typed, and one
 * with more digits than the mask has room for loses the mask, never a digit.
 */
export function maskedNumber(typed: string, mask: string): string {
  const number = phoneSigns(typed);
  if (hasCountryCode(number)) return number;
  const digits = [...digitsOf(number)];
  const room = mask.replace(/[^9]/g, "").length;
  if (digits.length > room) return digits.join("");
  let masked = "";
  for (const sign of mask) {
    if (digits.length === 0) break;
    masked += sign === "9" ? digits.shift() : sign;
  }
  return masked;
}
