import { Button } from "@mantine/core";
import { IconRefresh } from "@tabler/icons-react";
import { type ReactNode, useEffect, useRef, useState } from "react";
import { track } from "../../common/analytics";
import { leaveFor } from "../../common/busy";
import { showDialog } from "../../common/dialogs";
import { keep, kept } from "../../common/kept";
import { text } from "../../common/labels";
import { reasonOf } from "../../common/request";
import { session } from "../../common/stores";
import { CodeBoxes } from "../../parts/code-boxes";
import classes from "./credentials.module.css";
import { send, sessionLanguage, showResult } from "./requests";
import { Step, StepButtons } from "./step";

type CodeEndpoint = "sendotpservice" | "resendOtpService";

interface Code {
  endpoint?: CodeEndpoint;
  /** The code goes to the account's own address, whichever of its names was typed. */
  isRecovery?: boolean;
}

async function requestCode(emailId: string, { endpoint = "sendotpservice", isRecovery }: Code = {}) {
  const request = { emailId, isAddress: !isRecovery, languageId: sessionLanguage() };
  const answer = await send("registrationWsUrl", endpoint, request);
  if (answer?.otpDetails?.flag) {
    session.set("transactionId", answer.otpDetails.transactionId);
    keep("transactionId", answer.otpDetails.transactionId);
  }
  return answer;
}

/** Has a code mailed to an address or to a login name's address. False when none went, after showing why. */
export async function callOtpService(emailId: string, code?: Code) {
  const answer = await requestCode(emailId, code);
  if (answer && !answer.otpDetails?.flag) void showResult(answer.responseMessage);
  return answer?.otpDetails?.flag === true;
}

const noMailServer = 205;

/** The step between a registration form and its password page. It is left out where the service sends no mail. */
export async function openPasswordPage(emailId: string, proveAddress: () => void) {
  const answer = await requestCode(emailId);
  if (answer?.otpDetails?.flag) proveAddress();
  else if (Number(answer?.responseCode) === noMailServer) leaveFor("createPassword");
  else if (answer) void showResult(answer.responseMessage);
}

/** A sign-up has dialog ids and analytics events of its own. */
type Purpose = "recovery" | "signUp";

const waitSeconds = 120;
const twoDigits = (count: number) => String(count).padStart(2, "0");

/** By the clock, because a phone stops a page's timers while its owner reads the mail. */
function useSecondsLeft(startedAt: number) {
  const [now, setNow] = useState(startedAt);
  useEffect(() => {
    const timer = setInterval(() => setNow(Date.now()), 250);
    return () => clearInterval(timer);
  }, []);
  return Math.min(waitSeconds, Math.max(0, waitSeconds - Math.floor((now - startedAt) / 1000)));
}

function Resend({ purpose, onResend }: { purpose: Purpose; onResend(): Promise<boolean> }) {
  const [sentAt, setSentAt] = useState(Date.now);
  const left = useSecondsLeft(sentAt);
  return (
    <div className={classes.resend}>
      <Button
        id="resend"
        data-button-name={purpose === "signUp" ? "signupPageResendOTP" : undefined}
        variant="transparent"
        className={classes.link}
        leftSection={<IconRefresh id="refresh-btn" size={18} />}
        disabled={left > 0}
        onClick={async () => (await onResend()) && setSentAt(Date.now())}
      >
        {text("credentials_resend", "Resend OTP")}
      </Button>
      <span id="timer" role="timer">{`${twoDigits(Math.floor(left / 60))}:${twoDigits(left % 60)}`}</span>
    </div>
  );
}

/** Whether the code was right, with the reason if not. Nothing where it could not be checked, after showing why. */
async function callVerifyService(emailOrPhoneNumber: string, otp: string, purpose: Purpose) {
  const request = {
    emailOrPhoneNumber,
    transactionId: session.get("transactionId") ?? kept("transactionId") ?? "",
    otp,
  };
  const answer = await send("registrationWsUrl", "validateotpservice", request);
  if (!answer) return undefined;
  if (purpose === "signUp")
    track(answer.otpDetails ? "signupPageVerifyOTPAPISuccess" : "signupPageVerifyOTPFailed");
  if (!answer.otpDetails) return void showResult(answer.responseMessage);
  return { isRight: answer.otpDetails.flag, reason: reasonOf(answer) };
}

function showVerdict(isRight: boolean, hint: string | undefined, purpose: Purpose) {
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
  /** What `callOtpService` was called with. */
  name: string;
  purpose?: Purpose;
  isRecovery?: boolean;
  /** The browser now holds the proof of the mailbox. */
  onVerified(): void;
  onBack?(): void;
  children?: ReactNode;
}

/** Takes the five digits that were mailed, and offers a new code after two minutes. */
export function MailboxCode({ name, purpose = "recovery", isRecovery, onVerified, onBack, children }: Props) {
  const [code, setCode] = useState("");
  const [round, setRound] = useState(0);
  const [message, setMessage] = useState("");
  const isVerified = useRef(false);

  function empty() {
    setCode("");
    setRound((before) => before + 1);
  }
  async function verify() {
    // The second of two taps on the dialog's button lands on the one below it.
    if (isVerified.current) return;
    const isWhole = /^\d{5}$/.test(code);
    setMessage(isWhole ? "" : text("credentials_fiveDigits", "Please enter 5 digit OTP"));
    const verdict = isWhole ? await callVerifyService(name, code, purpose) : undefined;
    if (!verdict) return;
    isVerified.current = verdict.isRight;
    empty();
    await showVerdict(verdict.isRight, verdict.reason, purpose);
    if (verdict.isRight) onVerified();
    else document.getElementById("otptextone")?.focus();
  }
  function onresend() {
    empty();
    return callOtpService(name, { endpoint: "resendOtpService", isRecovery });
  }

  const title = text("default_otp_description", "One Time Password");
  return (
    <Step title={title} onBack={onBack} onSubmit={verify}>
      <p>
        {text("credentials_codeSentTo", "Enter the One Time Password which has been sent to the email:")}{" "}
        <b id="otpemail">{name}</b>
      </p>
      <CodeBoxes key={round} onChange={setCode} label={title} error={message} />
      <Resend purpose={purpose} onResend={onresend} />
      <StepButtons>
        <Button
          type="submit"
          size="md"
          data-button-name={purpose === "signUp" ? "signupPageVerifyOTP" : undefined}
        >
          {text("credentials_verify", "Verify")}
        </Button>
      </StepButtons>
      <p>
        {text(
          "credentials_noMail",
          "No email? Check the spelling and your spam folder, or ask your administrator.",
        )}
      </p>
      {children}
    </Step>
  );
}

/** See `openPasswordPage`. */
export const InviteeCode = ({ email, onBack }: { email: string; onBack(): void }) => (
  <MailboxCode
    name={email}
    onVerified={() => {
      // This code is spent, so the way back from there leads to the form.
      onBack();
      leaveFor("createPassword");
    }}
    onBack={onBack}
  >
    <p>
      {text(
        "credentials_whyCode",
        "A forgotten password will be mailed to this address, so please confirm that it is yours.",
      )}
    </p>
  </MailboxCode>
);
