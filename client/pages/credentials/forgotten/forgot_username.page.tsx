/*
 * Asks for an email address and has the user name mailed to it. An empty field gives a message at
 * the field and sends nothing; any answer from the server ends in a dialog, worded for success or
 * refusal.
 */
import { TextInput } from "@mantine/core";
import { useState } from "react";
import { text, textUnlessEnglish } from "../../../common/texts/labels";
import { send, sessionLanguage, showResult } from "../steps/requests";
import { asTyped, fieldMessage, HaveAccount, Step, StepButtons } from "../steps/step";
import { openFirstStep } from "../steps/visitor-page";
import { recoveryRefusal } from "./recovery-texts";

function ForgottenUserName() {
  const [email, setEmail] = useState("");
  const [message, setMessage] = useState("");

  async function funForgotUsername() {
    setMessage(email ? "" : text("forgotuname_validationpleseenteremail", "Please enter Email ID"));
    if (!email) return;
    const answer = await send("restAdminWsUrl", "forgotLoginName", { email, languageId: sessionLanguage() });
    if (!answer) return;
    // Any answer empties the field, a refusal too. Only when no answer came does the address stay
    // for another try.
    setEmail("");
    // Code 100 does not tell whether the address belongs to an account, and the text must stay as
    // open as that.
    if (Number(answer.responseCode) === 100)
      return showResult(
        text(
          "credentials_nameMaybeMailed",
          "If this address belongs to an account, its user name has been emailed to it.",
        ),
        "done",
      );
    const unknown = text("forgotuname_failuarmessage", "Please enter valid email id");
    return showResult(recoveryRefusal(answer, "ldapForgotUsername", unknown));
  }

  const label = text("forgotuname_emailid", "Email Id");
  return (
    <Step
      title={textUnlessEnglish("forgotuname_forgotusername", "FORGOT USERNAME")}
      onSubmit={funForgotUsername}
    >
      <TextInput
        id="txtUserEmailId"
        label={label}
        placeholder={label}
        value={email}
        onChange={(event) => setEmail(event.currentTarget.value)}
        error={fieldMessage("useremailid-error", message)}
        autoFocus
        inputMode="email"
        autoComplete="off"
        maxLength={200}
        size="md"
        {...asTyped}
      />
      <StepButtons main={text("createaccount_send", "Send")} id="forgotUserNameButton" />
      <HaveAccount />
    </Step>
  );
}

openFirstStep(ForgottenUserName);
