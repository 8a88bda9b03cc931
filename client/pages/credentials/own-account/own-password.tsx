/*
 * Checks and sends a password change, for both the account page and the page of its own. A refusal
 * that the form can show itself stays at the fields; other outcomes get a dialog. After a success
 * the entry page opens.
 */
import { Button } from "@mantine/core";
import type { ReactNode } from "react";
import { save } from "../../../common/request/save";
import { session } from "../../../common/stores";
import { Fields, FormButtons } from "../../../parts/form/record-form";
import { PasswordField, usePasswords } from "../steps/password-fields";
import { databaseException, passwordChanged, wrongPassword } from "../steps/password-texts";
import { openEntryPageAfter, sessionLanguage, showResult } from "../steps/requests";

interface Props {
  loginName: string;
  /**
   * The account page passes none, and its button then has no id.
   */
  saveId?: string;
  saveLabel: string;
  /** The button that leaves without a change. */
  children: ReactNode;
}

/** The signed-in person's password change. Afterwards they sign in again. */
export function OwnPassword({ loginName, saveId, saveLabel, children }: Props) {
  const form = usePasswords("account");

  async function funChangeCreatePassword() {
    if (form.validate().hasErrors) return;
    const request = { ...form.values, loginName: loginName.trim(), languageId: sessionLanguage() };
    const changed = await save("restAdminWsUrl", "changeAcPwd", request, {
      texts: { 100: passwordChanged(), 297: wrongPassword(), 300: databaseException() },
      notify(message, answer) {
        if (answer && form.isRefused(answer)) return;
        // The fields are emptied after an answer, but kept when none came, so that the person can
        // simply try again.
        if (answer) form.reset();
        return showResult(message, Number(answer?.responseCode) === 100 ? "done" : "alert");
      },
      reload: false,
    });
    if (!changed) return;
    // The entry page would go on with the session.
    addEventListener("pagehide", () => session.remove("USERINFO"));
    // The stored user is removed only when this page goes away, so it is still there during the
    // wait.
    openEntryPageAfter(1000);
  }

  // Saving hangs on the button's click and on Enter in the two lower fields, never on the form's
  // submit, which is stopped here because it would reload the page.
  return (
    <form noValidate onSubmit={(event) => event.preventDefault()}>
      {/* For password managers, which file the new password under it. */}
      <input hidden readOnly autoComplete="username" value={loginName} />
      <Fields>
        <PasswordField form={form} field="oldPassword" />
        <PasswordField form={form} field="newPassword" onEnter={funChangeCreatePassword} />
        <PasswordField form={form} field="confirmPassword" onEnter={funChangeCreatePassword} />
      </Fields>
      <FormButtons>
        {children}
        <Button id={saveId} onClick={funChangeCreatePassword}>
          {saveLabel}
        </Button>
      </FormButtons>
    </form>
  );
}
