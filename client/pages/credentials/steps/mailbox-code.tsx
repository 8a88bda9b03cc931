/*
 * Shows the step in which somebody types the five-digit code that was mailed, and has it checked
 * by the server. `verify` sends the code, empties the boxes, shows the verdict in a dialog, and
 * then either goes on through `onVerified` or returns to the first box. Asking for a new code can
 * lead to `onVerified` as well. The transaction id and the time of sending are looked up by the
 * mailbox's name, for the check and for the countdown.
 */
import { Button } from "@mantine/core";
import { IconRefresh } from "@tabler/icons-react";
import { type ReactNode, useEffect, useState } from "react";
import { track } from "../../../common/analytics";
import { reasonOf } from "../../../common/request";
import { showDialog } from "../../../common/screen/dialogs";
import { session } from "../../../common/stores";
import { text } from "../../../common/texts/labels";
import { CodeBoxes } from "./code-boxes";
import classes from "./credentials.module.css";
import { forgetCode, type Mailbox, mailCode, sentCode } from "./mailbox-step";
import { send, showResult } from "./requests";
import { Step, StepButtons } from "./step";

/** A sign-up has dialog ids and analytics events of its own. */
type Purpose = "recovery" | "signUp";

const waitSeconds = 120;
/**
 * 5 becomes "05".
 */
const twoDigits = (count: number) => String(count).padStart(2, "0");

/** By the clock, because a phone stops a page's timers while its owner reads the mail. */
function useSecondsLeft(name: string) {
  // `Date.now` is handed over uncalled, so React calls it for the first render only.
  const [now, setNow] = useState(Date.now);
  useEffect(() => {
    // Looks at the clock four times a second, because ticks of a whole second drift and would now
    // and then skip a number.
    const timer = setInterval(() => setNow(Date.now()), 250);
    return () => clearInterval(timer);
  }, []);
  // Read anew on each render, so the countdown restarts once a later time of sending is found.
  // Without a sent code the start is 0, and the wait is already over.
  const startedAt = sentCode(name)?.sentAt ?? 0;
  // 30.4 seconds after sending, 120 - 30 leaves 90, shown as "01:30". `now` can be slightly older
  // than `sentAt`, which would give 121, hence the upper bound; the lower one holds the count at 0
  // afterwards.
  return Math.min(waitSeconds, Math.max(0, waitSeconds - Math.floor((now - startedAt) / 1000)));
}

/**
 * A component of its own, so that the ticking clock redraws the button and the timer but not the
 * code boxes.
 */
function Resend({ name, purpose, onResend }: { name: string; purpose: Purpose; onResend(): void }) {
  const left = useSecondsLeft(name);
  return (
    <div className={classes.resend}>
      <Button
        id="resend"
        data-button-name={purpose === "signUp" ? "signupPageResendOTP" : undefined}
        variant="transparent"
        className={classes.link}
        leftSection={<IconRefresh id="refresh-btn" size={18} />}
        disabled={left > 0}
        onClick={onResend}
      >
        {text("credentials_resend", "Resend OTP")}
      </Button>
      <span id="timer" role="timer">{`${twoDigits(Math.floor(left / 60))}:${twoDigits(left % 60)}`}</span>
    </div>
  );
}

/** Whether the code was right, with the reason if not. Nothing where it could not be checked, after showing why. */
async function callVerifyService(emailOrPhoneNumber: string, otp: string, purpose: Purpose) {
  // The id of the code last sent comes first; the one in the session store serves where that is
  // not known.
  const request = {
    emailOrPhoneNumber,
    transactionId: sentCode(emailOrPhoneNumber)?.transactionId ?? session.get("transactionId") ?? "",
    otp,
  };
  const answer = await send("registrationWsUrl", "validateotpservice", request);
  if (!answer) return undefined;
  // Counts whether the service gave a verdict, so a wrong code is tracked as a success of the call
  // too.
  if (purpose === "signUp")
    track(answer.otpDetails ? "signupPageVerifyOTPAPISuccess" : "signupPageVerifyOTPFailed");
  // Without `otpDetails` nothing is known about the code. The service's message is shown, and the
  // undefined result makes `verify` leave the digits in place.
  if (!answer.otpDetails) return void showResult(answer.responseMessage);
  const [isRight, reason] = [answer.otpDetails.flag, reasonOf(answer)];
  // A reason means that no further try can succeed.
  if (isRight || reason) forgetCode();
  return { isRight, reason };
}

function showVerdict(isRight: boolean, hint: string | undefined, purpose: Purpose) {
  // Gives the dialogs of a recovery ids of their own, such as "OTPverifyPopupForgot".
  const suffix = purpose === "recovery" ? "Forgot" : "";
  return showDialog(
    isRight
      ? {
          id: `OTPverifyPopup${suffix}`,
          buttonIds: { ok: "btnokVerified" },
          mark: "done",
          message: text("credentials_verified", "OTP Verified Successfully"),
        }
      : {
          id: `OTPNotverifyPopup${suffix}`,
          buttonIds: { ok: "btnNotokVerified" },
          mark: "alert",
          message: text("credentials_invalidCode", "Invalid OTP"),
          hint,
        },
  );
}

interface Props {
  mailbox: Mailbox;
  purpose?: Purpose;
  /** The browser now holds the proof of the mailbox. */
  onVerified(): void;
  onBack?(): void;
  children?: ReactNode;
}

/** Takes the five digits that were mailed, and offers a new code after two minutes. */
export function MailboxCode({ mailbox, purpose = "recovery", onVerified, onBack, children }: Props) {
  const { name } = mailbox;
  const [code, setCode] = useState("");
  const [round, setRound] = useState(0);
  const [message, setMessage] = useState("");

  // Both steps are needed: `setCode` clears the value kept here, and the new `round` is the `key`
  // that replaces the boxes, which hold their own digits. Without the first, a submit from empty
  // boxes would send the old code.
  function empty() {
    setCode("");
    setRound((before) => before + 1);
  }
  async function verify() {
    // Empty boxes are left out of `code`, so a gap shows up as fewer than five digits, and nothing
    // is sent.
    const isWhole = /^\d{5}$/.test(code);
    setMessage(isWhole ? "" : text("credentials_fiveDigits", "Please enter 5 digit OTP"));
    const verdict = isWhole ? await callVerifyService(name, code, purpose) : undefined;
    if (!verdict) return;
    empty();
    // Awaited, so that the next step or the return to the first box comes only after the dialog is
    // closed.
    await showVerdict(verdict.isRight, verdict.reason, purpose);
    if (verdict.isRight) onVerified();
    else document.getElementById("otptextone")?.focus();
  }
  async function onresend() {
    // What was typed belongs to the earlier mail, so the boxes are emptied before a new one is
    // requested.
    empty();
    // It may have been proved in another tab.
    if ((await mailCode(mailbox, "resendOtpService")) === "proved") onVerified();
  }

  const title = text("default_otp_description", "One Time Password");
  return (
    <Step title={title} onBack={onBack} onSubmit={verify}>
      <p>
        {text("credentials_codeSentTo", "Enter the One Time Password which has been sent to the email:")}{" "}
        <b id="otpemail">
          {mailbox.isRecovery ? text("credentials_addressOnRecord", "the email address on record") : name}
        </b>
      </p>
      <CodeBoxes key={round} onChange={setCode} label={title} error={message} />
      <Resend name={name} purpose={purpose} onResend={onresend} />
      <StepButtons
        main={text("credentials_verify", "Verify")}
        data-button-name={purpose === "signUp" ? "signupPageVerifyOTP" : undefined}
      />
      <p>
        {purpose === "signUp"
          ? text(
              "credentials_noMailYet",
              "No email? Check the spelling and your spam folder, or ask for a new code.",
            )
          : text(
              "credentials_noMail",
              "No email? Check the spelling and your spam folder, or ask your administrator.",
            )}
      </p>
      {children}
    </Step>
  );
}
