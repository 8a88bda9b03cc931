import { useEffect, useRef, useState } from "react";
import { codeMinutes } from "../../../../contract/code-step";
import { session } from "../../../common/stores";
import { text } from "../../../common/texts/labels";
import { readPageState, writePageState } from "../../../common/typed/page-state";
import { openEntryPage, send, sessionLanguage, showResult } from "./requests";

export interface Mailbox {
  /** An address; with `isRecovery` any name of an account, whose address on record gets the code. */
  name: string;
  isRecovery?: boolean;
  /** Of a registration. */
  inviteCode?: string;
  /** Of a page that a mailed link has opened. */
  invitation?: string;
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

/** The account has another address by now, so that the proof of this one opens nothing. */
export function tellChangedAddress({ invitation }: Pick<Mailbox, "invitation">) {
  // Opened anew, the link says that it is over, and how to go on.
  if (invitation) return location.reload();
  const changed = text(
    "credentials_addressChanged",
    "The email address of this account was changed. Please start again with the new one.",
  );
  void showResult(changed).then(openEntryPage);
}

/**
 * The step over a form in which its sender proves a mailbox. `onProved` may call `prove` again, since the proof may have run
 * out. Where it has not, a further try would only be refused again.
 */
export function useMailboxStep(mailbox: Mailbox, onProved: () => unknown) {
  const [isOpen, setOpen] = useCodeStep(mailbox.name);
  const isTrying = useRef(false);
  return {
    isOpen,
    setOpen,
    async prove() {
      const result = await codeFor(mailbox);
      if (result === "sent") setOpen(true);
      if (result !== "proved") return result;
      if (isTrying.current) return tellChangedAddress(mailbox);
      isTrying.current = true;
      try {
        await onProved();
      } finally {
        isTrying.current = false;
      }
      return result;
    },
  };
}
