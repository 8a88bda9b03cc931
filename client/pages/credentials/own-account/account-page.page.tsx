/*
 * Shows the signed-in person's profile in one panel that can be read, edited or swapped for a
 * password change. OwnProfile loads the profile and holds the mode, which the heading's buttons,
 * the details and the password form's cancel button all set. The typed number and a chosen picture
 * live in the form hook inside Details and are sent only by its saveUserDetails. From edit mode,
 * Details goes back to view after a stored save or a cancel.
 */
import { Button, TextInput } from "@mantine/core";
import { IconLock, IconPencil } from "@tabler/icons-react";
import { useState } from "react";
import { track } from "../../../common/analytics";
import { deployment } from "../../../common/deployment";
import { showLostNetwork } from "../../../common/screen/dialogs";
import { currentUser } from "../../../common/signed-in/user";
import { text, textUnlessEnglish } from "../../../common/texts/labels";
import { changeOnceTyped } from "../../../common/typed/composed-words";
import { openInnerPage } from "../../../frame/inner-page";
import { Fields, FormButtons } from "../../../parts/form/record-form";
import { Panel } from "../../../parts/list-page";
import { Loaded } from "../../../parts/loaded";
import { fieldMessage } from "../steps/step";
import { OwnPassword } from "./own-password";
import { type Profile, useProfile } from "./profile";
import classes from "./profile.module.css";
import { useProfileForm } from "./profile-form";
import { notConfirmed, ProfilePage } from "./profile-page";
import { ProfilePicture } from "./profile-picture";

type Mode = "view" | "edit" | "password";
type Form = ReturnType<typeof useProfileForm>;

const title = text("default_accountheader", "My Profile");
const cancel = textUnlessEnglish("default_cancel", "CANCEL");
const update = text("inbox_update", "Update");

/**
 * The number is masked only while the caret stands at the end of the text. Typing a 5 after "(425)
 * 55" gives nine characters with the caret at 9, so the mask applies; a digit put in at position 2
 * leaves the caret short of the length, and asNumber then filters the signs without masking.
 */
function ContactNumber({ form, isEditing }: { form: Form; isEditing: boolean }) {
  return (
    <TextInput
      id="txtContactNumber"
      label={text("credentials_contactNumber", "Contact Number")}
      error={fieldMessage("phone-error", form.fault)}
      value={form.number}
      {...changeOnceTyped(
        (typed, { selectionStart }) => form.asNumber(typed, selectionStart === typed.length),
        form.setNumber,
      )}
      disabled={!isEditing}
      type="tel"
      autoComplete="tel"
      maxLength={200}
    />
  );
}

/** The address has a page of its own. Nothing leads there while something typed would be lost. */
const AddressHint = ({ profile, hasChanges }: { profile: Profile; hasChanges: boolean }) => (
  <>
    {!profile.isEmailProved && `${notConfirmed(profile)} `}
    <a href="edit-account-page" style={{ visibility: hasChanges ? "hidden" : undefined }}>
      {profile.isEmailProved
        ? text("default_edit", "Edit")
        : text("credentials_confirmAddress", "Confirm address")}
    </a>
  </>
);

/**
 * In password mode this is hidden, not unmounted, because the form hook's state lives here:
 * removing the component would drop a typed number or a chosen picture.
 */
function Details({ profile, mode, setMode }: { profile: Profile; mode: Mode; setMode(mode: Mode): void }) {
  const form = useProfileForm(profile);
  const isEditing = mode === "edit";
  function onChoose(file?: File) {
    form.setFile(file);
    // The Update and Cancel buttons exist only in edit mode, so a picture chosen while viewing has
    // to switch to it. A call without a file clears the choice and leaves the mode alone.
    if (file) setMode("edit");
  }
  function onCancel() {
    // Without this the disabled field would go on showing the unsaved number in view mode.
    form.discard();
    setMode("view");
  }
  async function onUpdate() {
    // A false result, from an unreadable picture or a refused save, keeps edit mode open, with the
    // typed number still there for another try.
    if (await form.saveUserDetails()) setMode("view");
  }
  return (
    <div className={classes.profile} hidden={mode === "password"}>
      <ProfilePicture stored={form.picture} chosen={form.file} onChoose={onChoose} />
      <div>
        <Fields>
          <TextInput
            id="txtUserName"
            label={text("credentials_fullName", "User Name")}
            value={profile.userName}
            disabled
          />
          <TextInput
            id="txtLoginName"
            label={text("credentials_loginName", "Login Name")}
            value={profile.loginName}
            disabled
          />
          <TextInput
            id="txtEmailId"
            label={textUnlessEnglish("forgotuname_emailid", "Email ID")}
            value={profile.emailId ?? ""}
            description={<AddressHint profile={profile} hasChanges={form.hasChanges} />}
            disabled={!isEditing}
            variant={isEditing ? "filled" : "default"}
            readOnly
          />
          <ContactNumber form={form} isEditing={isEditing} />
        </Fields>
        {isEditing && (
          <FormButtons>
            <Button variant="default" data-button-name="profilePageCancelUpdateProfile" onClick={onCancel}>
              {cancel}
            </Button>
            <Button data-button-name="profilePageUpdateProfile" disabled={!form.canUpdate} onClick={onUpdate}>
              {update}
            </Button>
          </FormButtons>
        )}
      </div>
    </div>
  );
}

function ModeButtons({ setMode }: { setMode(mode: Mode): void }) {
  // Only "Y" or "y" counts as single sign-on; a missing value compares as undefined and leaves the
  // account an own one. Single sign-on takes away the password button and the pencil, but the edit
  // button stays.
  const isOwnAccount = currentUser().singleSignOn?.toUpperCase() !== "Y";
  return (
    <div className={classes.modes}>
      <Button
        variant="light"
        data-button-name="profilePageEditProfile"
        leftSection={
          isOwnAccount && (
            <IconPencil id="lblEditAccountLink" size={18} title={text("default_edit", "Edit")} aria-hidden />
          )
        }
        onClick={() => setMode("edit")}
      >
        {text("default_editaccount", "Edit Profile")}
      </Button>
      {isOwnAccount && !deployment.managesElsewhere && (
        <Button
          id="lblChangePassword"
          className="clickchangePassword"
          variant="light"
          leftSection={<IconLock size={18} />}
          onClick={() => setMode("password")}
        >
          {text("default_changepassword", "Change Password")}
        </Button>
      )}
    </div>
  );
}

function OwnProfile() {
  const profile = useProfile((answer) =>
    track(answer ? "profilePageLoadUserProfileSuccess" : "profilePageLoadUserProfileFailed"),
  );
  // The mode sits above Details because the heading's buttons and the password form need it too.
  // Those buttons do not wait for the profile, so the password form can open before it has
  // arrived; the login name then comes from the current user.
  const [mode, setMode] = useState<Mode>("view");
  return (
    <ProfilePage title={title} titleId="lblAccountHeader">
      <Panel
        title={text("credentials_information", "INFORMATION")}
        actions={<ModeButtons setMode={setMode} />}
      >
        <Loaded query={profile}>
          {({ user }) => <Details profile={user} mode={mode} setMode={setMode} />}
        </Loaded>
        {mode === "password" && (
          <OwnPassword loginName={profile.data?.user.loginName ?? currentUser().loginName} saveLabel={update}>
            <Button id="cancelPassword" variant="default" onClick={() => setMode("view")}>
              {cancel}
            </Button>
          </OwnPassword>
        )}
      </Panel>
    </ProfilePage>
  );
}

openInnerPage(<OwnProfile />, title, { onOffline: () => showLostNetwork("stay") });
