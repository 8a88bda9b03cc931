/*
 * Shows the login form and passes the typed name on to `useEntry`, which also does the work that
 * needs no click: activation, texts, languages and a sign-in under way. The form keeps just the
 * name and its error message. Submitting trims the name, remembers it, and starts the sign-in
 * unless nothing is left.
 */
import { Button, TextInput } from "@mantine/core";
import { type FormEvent, useState } from "react";
import { text, translated } from "../common/labels";
import { rememberedName, rememberName } from "../common/remembered-name";
import { EntryFrame } from "./entry-frame";
import { LanguageMenu } from "./language-menu";
import { useEntry } from "./use-entry";

/** Where everybody comes in: by name, by a link in a mail, from the HR portal, back from the identity server. */
export function EntryPage() {
  // `activation` stays undefined until the service has answered for a token in the address, so the
  // status line is absent on an ordinary visit.
  const { activation, languageId, signIn, changeLanguage, languages } = useEntry();
  // Passed as a function, not called: React runs it for the first render, and later renders do not
  // read the store again.
  const [name, setName] = useState(rememberedName);
  const [error, setError] = useState("");

  const onLogin = (event: FormEvent) => {
    // Without this the browser would submit the form itself and reload the page, cutting off the
    // sign-in request.
    event.preventDefault();
    const typed = name.trim();
    rememberName(name);
    // The empty string also clears the message of an earlier attempt. A name of blanks, such as "
    // ", trims to "", shows the error and sends nothing.
    setError(typed ? "" : "Please enter username/email id");
    if (typed) void signIn(typed);
  };

  return (
    <EntryFrame>
      {activation && (
        <p id="activationStatus" role="status" data-succeeded={activation.isActive}>
          {activation.message}
        </p>
      )}
      <h2>{translated("login_loginbutton", "LOGIN")}</h2>
      <form onSubmit={onLogin} noValidate>
        <TextInput
          id="txtLoginName"
          label="Username/Email id"
          title={text("Logintooltip", "Please fill out this field")}
          value={name}
          onChange={(event) => setName(event.currentTarget.value)}
          error={error && <span className="login-error">{error}</span>}
          autoFocus
          autoComplete="off"
          autoCapitalize="none"
          spellCheck={false}
          size="md"
        />
        <Button type="submit" fullWidth size="md" mt="lg" data-button-name="indexPageloginButton">
          {translated("login_loginbutton", "LOGIN")}
        </Button>
      </form>
      <p className="entry-sign-up">
        {translated("login_needaccount", "Don't have an account?")}{" "}
        <a href="onboarding" data-button-name="indexPageSignUp">
          {translated("registerAccount", "Sign Up")}
        </a>
      </p>
      <LanguageMenu languages={languages} languageId={languageId} onChoose={changeLanguage} />
    </EntryFrame>
  );
}
