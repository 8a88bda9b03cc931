import parsePhoneNumber from "libphonenumber-js/max";
import { isMailbox, isPhoneNumber, plainAddress, plainNumber } from "../../contract/contact-rules";
import { Refusal } from "./refusal";

/** The address as it is stored, or the refusal of what is not one mailbox. */
export function validMailbox(typed: string): string {
  if (!isMailbox(typed))
    throw new Refusal(400, "Please enter valid email address.", { messageKey: "emailValidate" });
  return plainAddress(typed);
}

/**
 * A number with a country code as networks know it: "+44 (0)20 7946 0958" would reach nobody. One without stays as it
 * was typed. Nothing for what is no number.
 */
export function phoneNumber(typed: string): string | undefined {
  const plain = plainNumber(typed)
    .trim()
    .replace(/^\(?(00|\+)/, "+");
  if (!isPhoneNumber(plain)) return undefined;
  if (!plain.startsWith("+")) return plain;
  const known = parsePhoneNumber(plain);
  return known?.isPossible() ? known.number : undefined;
}

/** The number as it is stored, or null where there is none. What is stored already stays, whatever its form. */
export function validPhone(typed: string, stored?: string | null): string | null {
  const number = typed.trim();
  if (!number || number === stored?.trim()) return number || null;
  const written = phoneNumber(number);
  if (!written)
    throw new Refusal(400, "Please enter valid mobile number.", { messageKey: "signUp_mobileInvalid" });
  return written;
}
