/*
 * Extends the message of a send with remarks on people without an address and on delayed delivery.
 * A send without either keeps its message untouched.
 */
import type { ContactMethod } from "../../../contract/notices/constants";
import { messagesWait } from "../../common/texts/days";
import { text } from "../../common/texts/labels";

export interface Delivered {
  sent: number;
  daysToWait: number;
  withoutAddress: number;
}

/** The message of a send, followed by who got nothing, and when the last of the others gets it. */
export function withLeftOut(
  message: string,
  { sent = 0, daysToWait, withoutAddress = 0 }: Partial<Delivered>,
  channel: ContactMethod["channel"],
) {
  // With 3 sent and 2 without an address, the text reads 3 of 5.
  const counts = { sent, total: sent + withoutAddress };
  const leftOut =
    channel === "email"
      ? text("notice_noEmail", "Sent to {sent} of {total} people. The others have no e-mail address.", counts)
      : text("notice_noPhone", "Sent to {sent} of {total} people. The others have no phone number.", counts);
  // Remarks that don't apply are falsy and drop out here.
  const remarks = [withoutAddress > 0 && leftOut, messagesWait(daysToWait)].filter(Boolean);
  if (remarks.length === 0) return message;
  // Adds a full stop only where the message has no end mark, so "Sent" becomes "Sent." and "Done!"
  // stays.
  const sentence = /[.!。]$/.test(message) ? message : `${message}.`;
  return [sentence, ...remarks].join(" ");
}
