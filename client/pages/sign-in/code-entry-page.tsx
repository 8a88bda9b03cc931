/*
 * Draws the form for a one-time password inside the entry frame, with a link back to the page that
 * sends it. The typed code and the error message are kept in the component's state. Submitting
 * either shows a message for an empty field or hands the code to verifyCode, which does the rest.
 */
import { Button, TextInput } from "@mantine/core";
import { type FormEvent, useState } from "react";
import { text, textUnlessEnglish } from "../../common/labels";
import { session } from "../../common/stores";
import { useScreenTexts, verifyCode } from "./code-step";
import "./code-step.css";
import { EntryFrame } from "./entry-frame";

/**
 * A function and not a constant, so that the stored way of sending and the label are read at each
 * drawing. Anything but "phone" counts as email.
 */
const sentTo = () =>
  session.get("otpSendType") === "phone"
    ? text("default_otp_message_phone", "One Time Password which has been sent to your phone")
    : text("default_otp_message", "One Time Password which has been sent to your email");

/** Takes the one-time password; with the right one the sign-in goes on. */
export function CodeEntryPage() {
  useScreenTexts();
  const [code, setCode] = useState("");
  const [error, setError] = useState("");

  const onLogin = (event: FormEvent) => {
    event.preventDefault();
    // Only emptiness is tested here; a filled field clears the message of an earlier attempt.
    setError(code ? "" : text("chngpass_enterusername", "Please enter username."));
    if (code) void verifyCode(code);
  };

  return (
    <EntryFrame>
      <h2 className="code-request">
        {text("default_enterOtp_request", "Please Enter ")}
        <br />
        {sentTo()}
      </h2>
      <form onSubmit={onLogin} noValidate>
        <TextInput
          id="txtOtp"
          className="code-field"
          aria-label={text("default_otp_description", "One Time Password")}
          placeholder={text("default_otp_description", "One Time Password")}
          value={code}
          onChange={(event) => setCode(event.currentTarget.value)}
          error={error}
          autoFocus
          autoComplete="one-time-code"
          inputMode="numeric"
          size="lg"
        />
        <div className="code-buttons">
          <Button variant="default" size="md" component="a" href="send-otp">
            {text("back_new", "Back")}
          </Button>
          <Button type="submit" size="md">
            {textUnlessEnglish("default_submit", "Submit")}
          </Button>
        </div>
      </form>
    </EntryFrame>
  );
}
