/*
 * Shows a person's profile and lets them change its email address; the names and the contact
 * number are read-only. The profile is loaded first and then given to the form, which keeps the
 * typed address and the last stored one as separate state. Saving checks the typed address and
 * sends it with the unchanged number, and a successful save makes it the stored one.
 */
import { Button, TextInput } from "@mantine/core";
import { type FormEvent, useState } from "react";
import { text, translated } from "../../common/labels";
import { IsValidEmail } from "../../common/validators";
import { openInnerPage } from "../../frame/inner-page";
import { Fields, FormButtons, focusField } from "../../parts/form/record-form";
import { Panel } from "../../parts/list-page";
import { Loaded } from "../../parts/loaded";
import { type Profile, useProfile, wsSaveUserDetails } from "./profile";
import { BackToProfile, ProfilePage } from "./profile-page";
import { showResult } from "./requests";
import { asTyped } from "./step";

const title = text("default_editaccount", "Edit Profile");
/**
 * These inputs have a value but no change handler, a pairing for which React expects readOnly.
 */
const readOnly = { readOnly: true, variant: "filled" };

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

function AddressForm({ profile }: { profile: Profile }) {
  // The address as last stored, while emailId is what the field shows. useState reads the profile
  // only on the first render, so a profile that arrives later does not overwrite the typing.
  const [prevEmail, setPrevEmail] = useState(profile.emailId ?? "");
  const [emailId, setEmailId] = useState(prevEmail);
  const notificationMobile = profile.notificationMobile ?? "";

  async function saveUserDetails(event: FormEvent) {
    // Keeps the browser from submitting the form itself. Its built-in email check is switched off
    // by noValidate, which leaves the two checks below to judge the address.
    event.preventDefault();
    if (!emailId) return showResult(text("default_validemailid", "Please enter email id."));
    if (!IsValidEmail(emailId)) {
      focusField("txtEmailId");
      return showResult(text("emailValidate", "Please enter valid email address."));
    }
    // The number goes back as it came, since it cannot be edited here. The email address is the
    // only editable field, so onTaken ignores which field is meant and shows just the message.
    const isStored = await wsSaveUserDetails(
      profile,
      { emailId, notificationMobile },
      { prevEmail, reload: false, onTaken: (_field, message) => showResult(message) },
    );
    // Moves on only after a successful save. Someone who changes A to B and then B to C without
    // reloading has to send B as the previous address the second time; after a failed save it is
    // still A.
    if (isStored) setPrevEmail(emailId);
  }

  return (
    <form onSubmit={saveUserDetails} noValidate>
      <Fields>
        <Names profile={profile} />
        <TextInput
          id="txtEmailId"
          label={translated("forgotuname_emailid", "Email ID")}
          placeholder={text("editaccount_enteremailid", "Enter Email Id")}
          value={emailId}
          onChange={(event) => setEmailId(event.currentTarget.value.trim())}
          type="email"
          autoComplete="email"
          maxLength={200}
          {...asTyped}
        />
        <TextInput
          id="txtContactNumber"
          label={text("credentials_contactNumber", "Contact Number")}
          placeholder={text("editaccount_entercontactnumber", "Enter Contact Number")}
          value={notificationMobile}
          {...readOnly}
        />
      </Fields>
      <FormButtons>
        <BackToProfile />
        <Button id="lblSave" type="submit">
          {text("default_save", "Save")}
        </Button>
      </FormButtons>
    </form>
  );
}

/**
 * Loaded passes the user to its render function, so AddressForm can take its first state straight
 * from the profile.
 */
const EditAccount = () => (
  <ProfilePage title={title} titleId="lblEditAccount">
    <Panel>
      <Loaded query={useProfile()}>{({ user }) => <AddressForm profile={user} />}</Loaded>
    </Panel>
  </ProfilePage>
);

openInnerPage(<EditAccount />, title);
