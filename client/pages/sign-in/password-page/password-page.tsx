/*
 * Draws the sign-in page inside VisitorFrame in one of two forms, chosen by
 * deployment.managesElsewhere. One is a notice with a link to `index`; the other is the password
 * form with links for a forgotten name or password and for a new account. The form's onLogin goes
 * to authenticate together with the edition, and the result decides whether the form is cleared.
 * Heading, `more` and legal links appear in both forms.
 */
import type { ReactNode } from "react";
import { deployment } from "../../../common/deployment";
import { text, textUnlessEnglish } from "../../../common/texts/labels";
import { LegalLink } from "../../../parts/legal-link";
import { ManagedElsewhere } from "../../../parts/managed-elsewhere";
import { VisitorFrame } from "../visitor-frame/visitor-frame";
import { PasswordForm } from "./password-form";
import { authenticate, type PasswordEdition } from "./password-sign-in";

/**
 * `account.label` is a function for the same reason as `more`: a finished string would keep the
 * language it was made in.
 */
interface Props {
  edition: PasswordEdition;
  /** Where somebody without an account goes. */
  account: { page: string; label: () => string };
  /** Drawn anew in each chosen language. */
  more(): ReactNode;
}

/** The older sign-in: user name and password on one page, without the identity server. */
export function PasswordPage({ edition, account, more }: Props) {
  // The child is a function, so the texts are looked up when the frame calls it, not when this
  // component renders.
  return (
    <VisitorFrame>
      {() => (
        <>
          <h2 id="login-text">{textUnlessEnglish("login_loginbutton", "LOG IN")}</h2>
          {deployment.managesElsewhere ? (
            <>
              <ManagedElsewhere />
              <p className="entry-links">
                <a href="index">{text("login_loginbutton", "Login")}</a>
              </p>
              {more()}
            </>
          ) : (
            <>
              <PasswordForm onLogin={(name, password) => authenticate(edition, name, password)} />
              <nav className="entry-links">
                <a href="pages/forgot_username">{text("default_forgotusername", "Forgot Username?")}</a>
                <a href="pages/forgot_password">{text("default_forgotpassword", "Forgot Password?")}</a>
              </nav>
              {more()}
              <p className="entry-sign-up" id="create-account-info">
                {text("login_needaccount", "Need an account?")} <a href={account.page}>{account.label()}</a>
              </p>
            </>
          )}
          <p className="entry-sign-up" id="privacy-gdpr-info">
            <LegalLink to="privacy">{text("signUp_privacy", "Privacy")}</LegalLink> |{" "}
            <LegalLink to="gdpr">{text("signUp_gdpr", "GDPR")}</LegalLink>
          </p>
        </>
      )}
    </VisitorFrame>
  );
}
