/*
 * Holds the typed name, password, checkbox and messages as state, and calls onLogin once both name
 * and password are filled. Name and checkbox start from the local store and go back there through
 * rememberName at each change and again on submit, so they outlast a failed sign-in. The password
 * is handed to onLogin and not to the store.
 */
import { Button, Checkbox, TextInput } from "@mantine/core";
import { type FormEvent, useState } from "react";
import { text } from "../../../common/texts/labels";
import { SecretInput } from "../../../parts/secret-input";
import { rememberedName, rememberName, remembersName } from "../remembered-name";

interface Props {
  /** True on success, which clears the form. */
  onLogin(name: string, password: string): Promise<boolean>;
}

/** User name and password, and whether the name is remembered. */
export function PasswordForm({ onLogin }: Props) {
  // Passed uncalled, so React reads the store for the first render and not again at each
  // keystroke.
  const [name, setName] = useState(rememberedName);
  const [password, setPassword] = useState("");
  const [remembers, setRemembers] = useState(remembersName);
  const [errors, setErrors] = useState({ name: "", password: "" });

  const submit = async (event: FormEvent) => {
    event.preventDefault();
    rememberName(name, remembers);
    // Check the name first; a password message stays until the name is filled in.
    if (!name)
      return setErrors({ ...errors, name: text("chngpass_enterusername", "Please enter username.") });
    setErrors({ name: "", password: password ? "" : text("login_enterpassword", "Please enter password") });
    // A refused sign-in ends here and leaves both fields as typed.
    if (!password || !(await onLogin(name, password))) return;
    // Setting the state does not fire onChange, so the remembered name stays stored although the
    // field is emptied.
    setName("");
    setPassword("");
  };

  return (
    <form onSubmit={submit} noValidate>
      <TextInput
        id="txtLoginName"
        label={text("login_username", "Username")}
        title={text("Logintooltip", "Please fill out this field")}
        value={name}
        onChange={({ currentTarget: { value } }) => {
          // The store gets the event's value, because `name` still holds the text from before this
          // keystroke.
          setName(value);
          rememberName(value, remembers);
        }}
        error={errors.name && <span className="login-error">{errors.name}</span>}
        autoFocus
        autoComplete="off"
        autoCapitalize="none"
        autoCorrect="off"
        spellCheck={false}
        size="md"
      />
      <SecretInput
        id="txtPassword"
        label={text("login_password", "Password")}
        value={password}
        onChange={(event) => setPassword(event.currentTarget.value)}
        error={errors.password && <span className="pass-error">{errors.password}</span>}
        autoComplete="current-password"
        size="md"
        mt="md"
      />
      <Checkbox
        id="chkRememberMe"
        label={text("login_rememberme", "Remember me")}
        checked={remembers}
        onChange={({ currentTarget: { checked } }) => {
          // Unticking empties the stored name at once while the field keeps its text; ticking
          // again stores what the field shows.
          setRemembers(checked);
          rememberName(name, checked);
        }}
        mt="md"
      />
      <Button id="btnLoginText" type="submit" fullWidth size="md" mt="lg">
        {text("login_loginbutton", "Login")}
      </Button>
    </form>
  );
}
