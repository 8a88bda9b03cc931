/*
 * Collects the one-time password and hands it to verifyCode, which opens the landing page or shows
 * the refusal. The typed code and the message for an empty field are state of this component. The
 * channel named in the prompt comes from the session store, where the page before has left it.
 */
import { Button, TextInput } from "@mantine/core";
import { useState } from "react";
import { session } from "../../../common/stores";
import { text, textUnlessEnglish } from "../../../common/texts/labels";
import { CodeOfOther, Step, StepButtons } from "../../credentials/shared";
import { verifyCode } from "./code-step";
import "./code-step.css";

/**
 * onSendOTP stores the channel before it leaves for this page. Anything but "phone", even a
 * missing entry, reads as email.
 */
const sentTo = () =>
  session.get("otpSendType") === "phone"
    ? text("default_otp_message_phone", "One Time Password which has been sent to your phone")
    : text("default_otp_message", "One Time Password which has been sent to your email");

/** Takes the one-time password; with the right one the sign-in goes on. */
export function CodeEntry() {
  const [code, setCode] = useState("");
  const [error, setError] = useState("");

  const onLogin = () => {
    // An empty code sets the message and sends nothing; a filled one clears the message first.
    setError(code ? "" : text("enterOTP", "Please enter the one-time password."));
    if (code) void verifyCode(code);
  };

  const title = text("default_otp_description", "One Time Password");
  return (
    <Step title={title} onSubmit={onLogin}>
      <p>
        {text("default_enterOtp_request", "Please Enter ").trim()} {sentTo()}
      </p>
      <CodeOfOther />
      <TextInput
        id="txtOtp"
        className="code-field"
        aria-label={title}
        value={code}
        onChange={(event) => setCode(event.currentTarget.value)}
        error={error}
        autoFocus
        autoComplete="one-time-code"
        inputMode="numeric"
        size="lg"
      />
      <StepButtons main={textUnlessEnglish("default_submit", "Submit")}>
        <Button variant="default" size="md" component="a" href="send-otp">
          {text("back_new", "Back")}
        </Button>
      </StepButtons>
    </Step>
  );
}
