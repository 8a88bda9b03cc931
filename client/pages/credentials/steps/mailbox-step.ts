import { useEffect, useState } from "react";
import { codeMinutes } from "../../../../contract/code-step";
import { session } from "../../../common/stores";
import { readPageState, writePageState } from "../../../common/typed/page-state";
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
  const sent = readPageState<SentCode>("sentCode");
  return sent?.name === name && Date.now() - sent.sentAt < codeMinutes * 60_000 ? sent : undefined;
}

export const forgetCode = () => writePageState("sentCode", undefined);

const noMailServer = 205;

/** "proved" where this browser needs no code. Nothing where none could be mailed, after showing why. */
export async function mailCode(
  { name, isRecovery, inviteCode }: Mailbox,
  endpoint: "sendotpservice" | "resendOtpService" = "sendotpservice",
): Promise<"sent" | "proved" | undefined> {
  const request = { emailId: name, isAddress: !isRecovery, languageId: sessionLanguage() };
  const answer = await send("registrationWsUrl", endpoint, request);
  if (!answer) return undefined;
  const { flag, isProved, transactionId } = answer.otpDetails ?? {};
  // Without a mail server, the invite code is enough.
  if (isProved || (inviteCode && Number(answer.responseCode) === noMailServer)) return "proved";
  if (!flag || !transactionId) return void showResult(answer.responseMessage);
  writePageState("sentCode", { name, transactionId, sentAt: Date.now() } satisfies SentCode);
  session.set("transactionId", transactionId);
  return "sent";
}

/** One code does, however often the form is sent or left. */
export const codeFor = async (mailbox: Mailbox) =>
  sentCode(mailbox.name) ? ("sent" as const) : mailCode(mailbox);

/**
 * The step that opens over a form when a code was mailed to somebody: the browser's Back leads to the form again, and
 * Forward to the step, unless another address has been typed meanwhile.
 */
function useCodeStep(recipient: string) {
  const [isOpen, setOpen] = useState(() => history.state?.codeSentTo === recipient);
  useEffect(() => {
    const follow = () => setOpen(history.state?.codeSentTo === recipient);
    window.addEventListener("popstate", follow);
    return () => window.removeEventListener("popstate", follow);
  }, [recipient]);
  const open = (opens: boolean) => {
    setOpen(opens);
    if (opens === (history.state?.codeSentTo === recipient)) return;
    try {
      if (opens) history.pushState({ ...history.state, codeSentTo: recipient }, "");
      else history.replaceState({ ...history.state, codeSentTo: undefined }, "");
    } catch {
      // Refused where there were too many: then Back leaves the page.
    }
  };
  return [isOpen, open] as const;
}

/** The step over a form in which its sender proves a mailbox. */
export function useMailboxStep(mailbox: Mailbox, onProved: () => unknown) {
  const [isOpen, setOpen] = useCodeStep(mailbox.name);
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
