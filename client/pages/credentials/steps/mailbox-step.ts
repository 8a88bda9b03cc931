import { codeMinutes } from "../../../../contract/code-step";
import { session } from "../../../common/stores";
import { keep, kept, useKeptStep } from "../../../common/typed/kept";
import { send, sessionLanguage, showResult } from "./requests";

export interface Mailbox {
  /** An address; with `isRecovery` any name of an account, whose address on record gets the code. */
  name: string;
  isRecovery?: boolean;
  /** Of a registration. */
  inviteCode?: string;
}

interface SentCode {
  name: string;
  transactionId: string;
  sentAt: number;
}

/** The code that was mailed last, if it may still be good. */
export function sentCode(name: string) {
  const sent = kept<SentCode>("sentCode");
  return sent?.name === name && Date.now() - sent.sentAt < codeMinutes * 60_000 ? sent : undefined;
}

export const forgetCode = () => keep("sentCode", undefined);

const noMailServer = 205;

/** "proved" where this browser needs no code. Nothing where none could be mailed, after showing why. */
export async function mailCode(
  { name, isRecovery, inviteCode }: Mailbox,
  endpoint: "sendotpservice" | "resendOtpService" = "sendotpservice",
): Promise<"sent" | "proved" | undefined> {
  const request = { emailId: name, isAddress: !isRecovery, inviteCode, languageId: sessionLanguage() };
  const answer = await send("registrationWsUrl", endpoint, request);
  if (!answer) return undefined;
  const { flag, isProved, transactionId } = answer.otpDetails ?? {};
  // Without a mail server, the invite code is enough.
  if (isProved || (inviteCode && Number(answer.responseCode) === noMailServer)) return "proved";
  if (!flag || !transactionId) return void showResult(answer.responseMessage);
  keep("sentCode", { name, transactionId, sentAt: Date.now() } satisfies SentCode);
  session.set("transactionId", transactionId);
  return "sent";
}

/** One code does, however often the form is sent or left. */
export const codeFor = async (mailbox: Mailbox) =>
  sentCode(mailbox.name) ? ("sent" as const) : mailCode(mailbox);

/** The step over a form in which its sender proves a mailbox. */
export function useMailboxStep(mailbox: Mailbox, onProved: () => unknown) {
  const [isOpen, setOpen] = useKeptStep(mailbox.name);
  return {
    isOpen,
    setOpen,
    async prove() {
      const result = await codeFor(mailbox);
      if (result === "sent") setOpen(true);
      if (result === "proved") await onProved();
      return result;
    },
  };
}
