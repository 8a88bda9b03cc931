/*
 * Opens the registration form for a visitor whose tab holds the invite as one record, and hands
 * the typed details on as a second record. The kept registration has to be put back first, because
 * the invite is read from the tab's store right after it.
 */
import { plainAddress } from "../../../../contract/contact-rules";
import { session } from "../../../common/stores";
import { text } from "../../../common/texts/labels";
import { requireSessionKeys } from "../steps/session-keys";
import { openLaterStep } from "../steps/visitor-page";
import { type InviteCodeData, type RegisterUserData, resumeRegistration } from "./hand-over";
import { RegistrationForm } from "./registration-form";

resumeRegistration();
const invite = session.read<InviteCodeData>("inviteCodeData");
if (requireSessionKeys("inviteCodeData") && invite) {
  const txtInviteCodeVal = invite.inviteCodeVal;
  // With `TH` or `HM` the form shows no user type select and `gradeId` stays at its blank value,
  // which the password page's request later sends as -1.
  const choosesType = !["TH", "HM"].includes(invite.userTypeCode);
  openLaterStep(() => (
    <RegistrationForm
      inviteCode={txtInviteCodeVal}
      title={text("registerAccount", "Register")}
      submitLabel={text("createaccount_headertitle", "Create Account")}
      hasMiddleName
      required={["userName", "firstName", ...(choosesType ? ["gradeId" as const] : []), "email"]}
      back="registerInviteCode?form=invRegister"
      handedOn={({ userName, firstName, middleName, lastName, gender, email, gradeId }) => ({
        registerUserData: JSON.stringify({
          txtInviteCodeVal,
          txtUserNameVal: userName.trim(),
          firstName: firstName.trim(),
          middleName: middleName.trim(),
          lastName: lastName.trim(),
          gender,
          email: plainAddress(email),
          gradeId,
        } satisfies RegisterUserData),
      })}
    />
  ));
}
