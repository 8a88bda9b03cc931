/*
 * Draws the sign-up wizard, whose state and requests live in useWizard. The link in the address is
 * read once and given to that hook, and the object it returns is handed on whole to the views. Its
 * view moves from the form to the mailed code and then to the welcome; its mode tells whether the
 * visitor founds an organisation, joins one, or has a link that could not be checked. A proved
 * mailbox may skip the code, so the form can also lead straight to the welcome.
 */
import { Button, Checkbox } from "@mantine/core";
import { text } from "../../common/texts/labels";
import { usePageState } from "../../common/typed/page-state";
import { LegalLink } from "../../parts/legal-link";
import { BackToLogin, HaveAccount, MailboxCode, Step, StepButtons } from "../credentials/shared";
import { CountryField } from "./country";
import { Field, SecretField } from "./fields";
import { readWizardLink } from "./links";
import { Sentence } from "./sentence";
import classes from "./sign-up.module.css";
import { say } from "./texts";
import { Thanks, thanksText } from "./thanks";
import { useWizard, type Wizard } from "./use-wizard";

/**
 * Fixed for the life of the page; a new link takes a new load.
 */
const link = readWizardLink(location.search);

/**
 * Explains the founding of an organisation, or offers to repeat a failed look-up of the link.
 */
function Introduction({ mode, check }: Pick<Wizard, "mode" | "check">) {
  if (mode === "organisation")
    return (
      <p className={classes.sentence}>
        {text(
          "signUp_foundIntro",
          "This creates a new organization. To join one that exists, ask it for an invite code.",
        )}{" "}
        <a href="pages/registerInviteCode">{text("signUp_haveCode", "I have an invite code")}</a>
      </p>
    );
  // In the remaining modes, joining among them, the form needs no introduction.
  if (mode !== "unchecked") return null;
  return (
    <div className={classes.unchecked} role="alert">
      {text("signUp_linkUnchecked", "Your link could not be checked.")}
      <Button variant="white" onClick={check}>
        {text("default_refresh", "Refresh")}
      </Button>
    </div>
  );
}

/**
 * The names in braces must match the keys of parts, in translations too: Sentence finds nothing to
 * insert for an unknown name.
 */
const Agreement = () => (
  <Sentence
    of={text("signUp_agree", "By clicking up 'Sign Up' I agree to Quorvane's {terms} and {privacy}")}
    parts={{
      terms: <LegalLink to="terms">{text("signUp_terms", "Terms")}</LegalLink>,
      privacy: <LegalLink to="privacy">{text("signUp_privacyPolicy", "Privacy Policy")}</LegalLink>,
    }}
  />
);

/**
 * When joining, the hook puts the code of the link in place of the typed company, so the read-only
 * field shows what will be sent.
 */
function SignUpSection({ form, mode, check, country, setCountry, createAccount }: Wizard) {
  const [agrees, setAgrees] = usePageState("agrees", false);
  const isJoining = mode === "stakeholder";
  // Consent alone is not enough. Until the mode is known to be one of these two, the button stays
  // disabled, since createAccount treats whatever is not "stakeholder" as the founding of an
  // organisation.
  const isReady = agrees && (isJoining || mode === "organisation");
  return (
    <Step id="sign-up-section" title={say("signUpHeading")}>
      <Introduction mode={mode} check={check} />
      <div className={classes.pair}>
        <Field form={form} name="firstName" />
        <Field form={form} name="lastName" />
        <Field form={form} name="company" readOnly={isJoining} variant={isJoining ? "filled" : "default"} />
        <CountryField value={country} language={document.documentElement.lang} onChange={setCountry} />
      </div>
      <Field form={form} name="email" id="txtEmail" />
      <SecretField form={form} name="password" description={say("passwordRule")} />
      <SecretField form={form} name="confirmation" />
      <Checkbox
        id="chkagree"
        className={classes.consent}
        size="md"
        label={<Agreement />}
        checked={agrees}
        onChange={(event) => setAgrees(event.currentTarget.checked)}
      />
      <StepButtons
        main={say("createAccount")}
        id="next-step"
        disabled={!isReady}
        data-button-name="signupPageCreateAccount"
        onClick={createAccount}
        type="button"
      />
      <HaveAccount question={say("ownAccount")} link={say("login")} />
    </Step>
  );
}

/**
 * The hint is filled in two passes. The call of text puts the menu name in for {settings}, while
 * {codes} and {users} are left for Sentence, which replaces them with links. Elements cannot go
 * through the first pass, as that one builds a string. The hint is for founders, who have people
 * to invite; those who joined get the stakeholder paragraph of Thanks instead.
 */
const Welcome = ({ mode, awaitsLink }: Wizard) => (
  <Thanks
    title={text("registered_welcome", "Welcome")}
    awaitsLink={awaitsLink}
    button="login"
    isStakeholder={mode === "stakeholder"}
  >
    <p>{thanksText()}</p>
    {mode === "organisation" && (
      <p className={classes.sentence}>
        <Sentence
          of={text(
            "signUp_shareHint",
            "Sign in with your email address. Employees join by an invite code (menu “{settings}”, “{codes}”), or you add or import them under “{users}”.",
            { settings: text("menu_configure", "Configure") },
          )}
          parts={{
            codes: <a href="pages/manageInviteCode?first">{text("menu_invite_codes", "Invite Codes")}</a>,
            users: <a href="pages/poi?first">{text("menu_user_setup", "User Setup")}</a>,
          }}
        />
      </p>
    )}
  </Thanks>
);

/** A stranger founds an organisation, or joins the one that the link names. */
export function SignUpWizard() {
  const wizard = useWizard(link);
  const { view, mode, form, finish, closeCode } = wizard;
  // Returns before the form is drawn, so the finished form leaves the page altogether.
  if (view === "welcome") return <Welcome {...wizard} />;
  // The form is hidden rather than removed while the code is asked for, so going back finds its
  // fields as they were. The code step, by contrast, is mounted anew each time it opens. Its
  // onVerified runs finish, which sends the registration, and its onBack only closes the step. The
  // progress line carries the view as data and appears for founders alone.
  return (
    <>
      {mode === "organisation" && (
        <p id="step-indicator" className={classes.progress} data-view={view}>
          {say("accountStep")}
        </p>
      )}
      <div hidden={view !== "form"}>
        <SignUpSection {...wizard} />
      </div>
      {view === "code" && (
        <div id="otp-section">
          <MailboxCode
            mailbox={{ name: form.values.email }}
            purpose="signUp"
            onVerified={finish}
            onBack={closeCode}
          >
            <BackToLogin />
          </MailboxCode>
        </div>
      )}
    </>
  );
}
