/*
 * Lets the signed-in person change the account's email address or confirm the present one.
 * AddressForm shows either the form or a code step, depending on whether useAddress is waiting for
 * a mailbox. Both end in the same saveUserDetails, which repeats the whole request after each
 * verified code until the service stores the address or refuses it. The awaited mailbox and
 * address are kept as page state, while the password is held in memory only.
 */
import { Button, TextInput } from "@mantine/core";
import { useState } from "react";
import { plainAddress } from "../../../../contract/contact-rules";
import { text, textUnlessEnglish } from "../../../common/texts/labels";
import { changeOnceTyped } from "../../../common/typed/composed-words";
import { usePageState } from "../../../common/typed/page-state";
import { IsValidEmail } from "../../../common/typed/validators";
import { openInnerPage } from "../../../frame/inner-page";
import { Fields, FormButtons, focusField } from "../../../parts/form/record-form";
import { Panel } from "../../../parts/list-page";
import { Loaded } from "../../../parts/loaded";
import { SecretInput } from "../../../parts/secret-input";
import { MailboxCode } from "../steps/mailbox-code";
import { codeFor } from "../steps/mailbox-step";
import { showResult } from "../steps/requests";
import { asTyped, CodeOfOther } from "../steps/step";
import { type Profile, useProfile, wsSaveUserDetails } from "./profile";
import { BackToProfile, notConfirmed, ProfilePage } from "./profile-page";
import { useTyped } from "./use-typed";

const title = text("default_editaccount", "Edit Profile");
/**
 * React expects readOnly on a field that has a value but no change handler.
 */
const readOnly = { readOnly: true, variant: "filled" };

/**
 * Mantine puts a description above its input by default; the explicit order moves this one below.
 */
const Names = ({ profile }: { profile: Profile }) => (
  <>
    <TextInput
      id="txtUserName"
      label={text("credentials_fullName", "User Name")}
      placeholder={text("editaccount_enterusername", "Enter User Name")}
      description={text(
        "default_changeaccountdetailswarning",
        "You must contact your Admin to change the name associated with your account.",
      )}
      descriptionProps={{ id: "lblChangeAccDetailsWarning" }}
      inputWrapperOrder={["label", "input", "description"]}
      value={profile.userName}
      {...readOnly}
    />
    <TextInput
      id="txtLoginName"
      label={text("credentials_loginName", "Login Name")}
      placeholder={text("editaccount_enterloginname", "Enter Login Name")}
      value={profile.loginName}
      {...readOnly}
    />
  </>
);

/**
 * A new address needs the password, or a code from the old mailbox, and a code that is mailed to it; until then the old
 * one stays.
 */
function useAddress(profile: Profile) {
  const { isEmailProved, hasPassword } = profile;
  // An account without an address counts as having an empty one, so whatever is typed differs from
  // it and needs proof.
  const stored = profile.emailId ?? "";
  /** The mailbox that gets a code, and the address that is to be stored. Phones reload while their owner reads the mail. */
  const [awaited, setAwaited] = usePageState<{ mailbox: string; emailId: string } | null>("awaited", null);
  const { text: emailId, type: setEmailId, markSaved } = useTyped(stored, awaited?.emailId);
  const [password, setPassword] = useState("");
  // An unproved address needs proof even when it is unchanged. For a proved one, a change of
  // capitals alone does not count as a new address and is saved without password or code.
  const needsProof = !isEmailProved || emailId.toLowerCase() !== stored.toLowerCase();
  const needsPassword = needsProof && hasPassword;

  // Runs on submitting the form and again after each verified code, so its checks have to hold for
  // both.
  async function saveUserDetails() {
    if (!emailId) return showResult(text("default_validemailid", "Please enter email id."));
    if (!IsValidEmail(emailId)) {
      focusField("txtEmailId");
      return showResult(text("emailValidate", "Please enter valid email address."));
    }
    if (needsPassword && !password) {
      // After a reload during the code step the password is gone, though the awaited mailbox is
      // still known. Verifying the code then ends up here, and the wait must be dropped to bring
      // back the form, which holds the password field.
      setAwaited(null);
      focusField("txtOldPassword");
      return showResult(text("chngpass_entercurrentpassword", "Please enter current password"));
    }
    // The phone number goes along unchanged, as an empty text if there is none. The password key
    // is present only when proof is needed, and is empty for an account that has no password.
    const change = {
      emailId,
      notificationMobile: profile.notificationMobile ?? "",
      ...(needsProof && { password }),
    };
    const result = await wsSaveUserDetails(profile, change);
    // An object as the result names a mailbox that has to be proved first. The code step opens
    // only if a code could be sent; otherwise the form stays. With a new address this can happen
    // twice: first for the present mailbox, then, on the repeated request, for the new one.
    if (typeof result === "object")
      return setAwaited((await codeFor({ name: result.mailbox })) ? { ...result, emailId } : null);
    setAwaited(null);
    if (!result) return;
    // Cleared only once the address is stored, because the requests that follow a code send the
    // same password again.
    setPassword("");
    markSaved();
  }
  return {
    emailId,
    setEmailId,
    password,
    setPassword,
    isProved: isEmailProved || emailId !== stored,
    needsPassword,
    awaited: awaited?.mailbox,
    stopWaiting: () => setAwaited(null),
    saveUserDetails,
  };
}

/**
 * The hook is called above the choice between form and code step, so the typed address and
 * password survive going from one to the other and back.
 */
function AddressForm({ profile }: { profile: Profile }) {
  const form = useAddress(profile);
  // The mailbox serves as the key, so a second mailbox gets a fresh code step without the digits
  // or state of the first.
  if (form.awaited)
    return (
      <MailboxCode
        key={form.awaited}
        mailbox={{ name: form.awaited }}
        onVerified={form.saveUserDetails}
        onBack={form.stopWaiting}
      >
        <CodeOfOther />
        {/* Whoever confirms the present address changes none. */}
        {form.isProved && (
          <p>
            {form.awaited.toLowerCase() === form.emailId.toLowerCase()
              ? text(
                  "credentials_addressWaits",
                  "Your account keeps its present address until you have entered the code.",
                )
              : text(
                  "credentials_oldAddressFirst",
                  "This is your present address. The new one gets a code of its own next.",
                )}
          </p>
        )}
      </MailboxCode>
    );
  return (
    <form
      onSubmit={(event) => {
        // The browser's own submit would load the page anew and lose the typed password.
        event.preventDefault();
        void form.saveUserDetails();
      }}
      noValidate
    >
      <Fields>
        <Names profile={profile} />
        <TextInput
          id="txtEmailId"
          label={textUnlessEnglish("forgotuname_emailid", "Email ID")}
          description={!form.isProved && notConfirmed(profile)}
          placeholder={text("editaccount_enteremailid", "Enter Email Id")}
          value={form.emailId}
          {...changeOnceTyped(plainAddress, form.setEmailId)}
          inputMode="email"
          autoComplete="email"
          maxLength={200}
          {...asTyped}
        />
        {form.needsPassword && (
          <SecretInput
            id="txtOldPassword"
            label={text("default_currentpassword", "Current Password")}
            required
            value={form.password}
            onChange={(event) => form.setPassword(event.currentTarget.value)}
            autoComplete="current-password"
          />
        )}
        <TextInput
          id="txtContactNumber"
          label={text("credentials_contactNumber", "Contact Number")}
          placeholder={text("editaccount_entercontactnumber", "Enter Contact Number")}
          value={profile.notificationMobile ?? ""}
          {...readOnly}
        />
      </Fields>
      <FormButtons>
        <BackToProfile />
        <Button id="lblSave" type="submit">
          {form.isProved
            ? text("default_save", "Save")
            : text("credentials_confirmAddress", "Confirm address")}
        </Button>
      </FormButtons>
    </form>
  );
}

const EditAccount = () => (
  <ProfilePage title={title} titleId="lblEditAccount">
    <Panel>
      <Loaded query={useProfile()}>{({ user }) => <AddressForm profile={user} />}</Loaded>
    </Panel>
  </ProfilePage>
);

openInnerPage(<EditAccount />, title);
