import type { ContactMethod } from "../../../contract/notices/constants";

/** The message of a send, followed by how many had no address for it. */
export function withLeftOut(
  message: string,
  withoutAddress: number | undefined,
  channel: ContactMethod["channel"],
) {
  if (!withoutAddress) return message;
  const missing = channel === "email" ? "e-mail address" : "phone number";
  return `${message.replace(/(?<![.!。])$/, ".")} Left out: ${withoutAddress} of the recipients, with no ${missing}.`;
}
