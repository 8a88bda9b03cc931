/*
 * Opens the registration form for a visitor whose invite code lies in the tab's store under single
 * keys, and hands the typed details on in the same way. The steps at the end depend on their
 * order: the kept registration is put back, then the code is required, then service addresses and
 * language are set, and only then is the form opened.
 */
import { plainAddress } from "../../../../contract/contact-rules";
import { deployment } from "../../../common/deployment";
import { session } from "../../../common/stores";
import { text } from "../../../common/texts/labels";
import { requireSessionKeys } from "../steps/session-keys";
import { openLaterStep } from "../steps/visitor-page";
import { startEarlierEdition } from "./earlier-start";
import { resumeRegistration } from "./hand-over";
import { RegistrationForm } from "./registration-form";

/**
 * An unknown or absent type gets the general heading.
 */
function heading(userTypeCode: string | null): string {
  if (userTypeCode === "TH") return text("responder_registration", "Respondent Registration");
  if (userTypeCode === "HM") return text("admin_registration", "Admin Registration");
  if (userTypeCode === "ST") return text("employee_registration", "Employee Registration");
  return text("registerAccount", "Register");
}

resumeRegistration();
if (requireSessionKeys("inviteCodeVal")) {
  startEarlierEdition(deployment);
  // Read once, before the form is drawn. No `gradeId` is required here, so the form shows no user
  // type select and passes the code's first type instead.
  const [inviteCode, userTypeCode] = [session.get("inviteCodeVal") ?? "", session.get("userTypeCode")];
  openLaterStep(() => (
    <RegistrationForm
      inviteCode={inviteCode}
      title={heading(userTypeCode)}
      submitLabel={text("oPaginate_sNext", "Next")}
      hasReset
      required={["userName", "firstName", "lastName", "email"]}
      back="registerInviteCode"
      handedOn={({ userName, firstName, lastName, gender, email }, gradeId = "") => ({
        UserName: userName.trim(),
        firstName: firstName.trim(),
        lastName: lastName.trim(),
        gender,
        email: plainAddress(email),
        gradeId,
      })}
    />
  ));
}
