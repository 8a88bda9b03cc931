import type { ContactMethod } from "../../../contract/notices/constants";

export interface Delivered {
  sent: number;
  unconfirmed: number;
  withoutAddress: number;
}

export const leftOutOf = ({ unconfirmed = 0, withoutAddress = 0 }: Partial<Delivered>) =>
  unconfirmed + withoutAddress;

/** The message of a send, followed by who got nothing and why. */
export function withLeftOut(message: string, answer: Partial<Delivered>, channel: ContactMethod["channel"]) {
  const { sent = 0, unconfirmed = 0, withoutAddress = 0 } = answer;
  const leftOut = leftOutOf(answer);
  if (leftOut === 0) return message;
  const counts = [
    `${sent + leftOut} chosen`,
    `${sent} sent`,
    unconfirmed > 0 && `${unconfirmed} have not confirmed their address`,
    withoutAddress > 0 &&
      `${withoutAddress} have no ${channel === "email" ? "e-mail address" : "phone number"}`,
  ];
  const sentence = /[.!。]$/.test(message) ? message : `${message}.`;
  return `${sentence} ${counts.filter(Boolean).join(", ")}.`;
}
