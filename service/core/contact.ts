import { isMailbox, isPhoneNumber } from "../../contract/contact-rules";
import { Refusal } from "./refusal";

/** The trimmed address, or the refusal of what is not one mailbox. */
export function validMailbox(typed: string): string {
  if (!isMailbox(typed.trim()))
    throw new Refusal(400, "Please enter valid email address.", { messageKey: "emailValidate" });
  return typed.trim();
}

/** The trimmed number, or null where there is none. What is stored already stays, whatever its form. */
export function validPhone(typed: string, stored?: string | null): string | null {
  const number = typed.trim();
  if (number && number !== stored?.trim() && !isPhoneNumber(number))
    throw new Refusal(400, "Please enter valid mobile number.", { messageKey: "signUp_mobileInvalid" });
  return number || null;
}
