import { Button } from "@mantine/core";
import { IconRefresh } from "@tabler/icons-react";
import { type ReactNode, useEffect, useState } from "react";
import { track } from "../../common/analytics";
import { showDialog } from "../../common/dialogs";
import { text } from "../../common/labels";
import { reasonOf } from "../../common/request";
import { session } from "../../common/stores";
import { CodeBoxes } from "../../parts/code-boxes";
import classes from "./credentials.module.css";
import { send, sessionLanguage, showResult } from "./requests";
import { Step, StepButtons } from "./step";

/** Has a code mailed to an address or to a login name's address. False when none went, after showing why. */
export async function callOtpService(
  emailId: string,
  endpoint: "sendotpservice" | "resendOtpService" = "sendotpservice",
) {
  const answer = await send(
    "registrationWsUrl",
    endpoint,
    { emailId, languageId: sessionLanguage() },
    { onLoss: "stay" },
  );
  if (answer?.otpDetails?.flag) session.set("transactionId", answer.otpDetails.transactionId);
  else if (answer) void showResult(answer.responseMessage);
  return answer?.otpDetails?.flag === true;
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

/** Tells the result and waits until it has been read. Nothing where the code could not be checked. */
async function callVerifyService(
  emailOrPhoneNumber: string,
  otp: string,
  purpose: Purpose,
): Promise<boolean | undefined> {
  const request = { emailOrPhoneNumber, transactionId: session.get("transactionId") ?? "", otp };
  const answer = await send("registrationWsUrl", "validateotpservice", request, { onLoss: "stay" });
  if (!answer) return undefined;
  if (purpose === "signUp")
    track(answer.otpDetails ? "signupPageVerifyOTPAPISuccess" : "signupPageVerifyOTPFailed");
  if (!answer.otpDetails) return void showResult(answer.responseMessage);
  const isRight = answer.otpDetails.flag;
  const suffix = purpose === "recovery" ? "Forgot" : "";
  await showDialog(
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
          hint: reasonOf(answer),
        },
  );
  return isRight;
}

interface Props {
  /** What `callOtpService` was called with. */
  name: string;
  purpose?: Purpose;
  /** The browser now holds the proof of the mailbox. */
  onVerified(): void;
  onBack?(): void;
  children?: ReactNode;
}

/** Takes the five digits that were mailed, and offers a new code after two minutes. */
export function MailboxCode({ name, purpose = "recovery", onVerified, onBack, children }: Props) {
  const [code, setCode] = useState("");
  const [message, setMessage] = useState("");

  async function verify() {
    const isWhole = /^\d{5}$/.test(code);
    setMessage(isWhole ? "" : text("credentials_fiveDigits", "Please enter 5 digit OTP"));
    const isRight = isWhole ? await callVerifyService(name, code, purpose) : undefined;
    if (isRight === undefined) return;
    setCode("");
    if (isRight) onVerified();
    else document.getElementById("otptextone")?.focus();
  }
  function onresend() {
    setCode("");
    return callOtpService(name, "resendOtpService");
  }

  const title = text("default_otp_description", "One Time Password");
  return (
    <Step title={title} onBack={onBack} onSubmit={verify}>
      <p>
        {text("credentials_codeSentTo", "Enter the One Time Password which has been sent to the email:")}{" "}
        <b id="otpemail">{name}</b>
      </p>
      <CodeBoxes value={code} onChange={setCode} label={title} error={message} />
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
