import { Refusal } from "./refusal";

/** One mailbox: nothing that a mail program would read as a second recipient or header. */
export const isMailbox = (address: string) =>
  address.length <= 254 && /^[^\s\p{Cc}@,;:<>()[\]\\"]+@(?:[\p{L}\d-]+\.)+[\p{L}\d-]{2,}$/u.test(address);

/** The trimmed address, or the refusal of what is not one mailbox. */
export function validMailbox(typed: string): string {
  if (!isMailbox(typed.trim()))
    throw new Refusal(400, "Please enter valid email address.", { messageKey: "emailValidate" });
  return typed.trim();
}
