import { Button } from "@mantine/core";
import { useEffect, useState } from "react";
import { leaveFor } from "../../../common/busy";
import { requireSessionKeys } from "../../../common/guards";
import { text } from "../../../common/labels";
import { session } from "../../../common/stores";
import { loadList, sessionLanguage } from "../steps/requests";
import { Step, StepButtons } from "../steps/step";
import { openLaterStep } from "../steps/visitor-page";
import {
  type InviteCodeData,
  isResponder,
  keepRegistration,
  type RegisterUserData,
  resumeRegistration,
} from "./invite";
import { InviteeFields } from "./invitee-fields";
import { useInviteeForm } from "./invitee-form";
import { useInviteeMailbox } from "./invitee-mailbox";

resumeRegistration();
const invite = session.read<InviteCodeData>("inviteCodeData");
const inviteCode = invite?.inviteCodeVal.trim() ?? "";
const choosesGrade = !isResponder(invite?.userTypeCode);

/** The registration form that hands its values on as one record, and lets the person choose the user type. */
function RegistrationForm() {
  const form = useInviteeForm();
  const { codeForm, prove } = useInviteeMailbox(form, inviteCode);
  const [grades, setGrades] = useState<{ key: string; value: string }[]>([]);
  useEffect(() => {
    void loadList("restAdminWsUrl", "getGradesByInviteCode", {
      inviteCode,
      languageId: sessionLanguage(),
    }).then((answer) => setGrades(answer?.grade ?? []));
  }, []);

  const validateCreateUserAccount = () =>
    form.hasAll("userName", "firstName", "lastName", ...(choosesGrade ? ["gradeId" as const] : []), "email");

  async function validateEmailID() {
    const { userName, firstName, lastName, gender, email, gradeId } = form.values;
    if (!email) return validateCreateUserAccount();
    if (!form.isEmailValid()) return;
    // The password page cannot mend a missing or taken name, and a refusal there ends the registration.
    if (!form.hasAll("userName") || !(await form.awaitFreeName())) return;
    session.write("registerUserData", {
      txtInviteCodeVal: inviteCode,
      txtUserNameVal: userName.trim(),
      firstName: firstName.trim(),
      lastName: lastName.trim(),
      gender,
      email: email.trim(),
      gradeId: grades.length > 0 ? gradeId : null,
    } satisfies RegisterUserData);
    keepRegistration();
    await prove();
  }

  if (codeForm) return codeForm;
  const choices = [{ key: "-1", value: text("default_selectcombo", "Select") }, ...grades];
  return (
    <Step
      title={text("registerAccount", "Register")}
      titleId="lblSelfRegisteration"
      onBack={() => leaveFor("registerInviteCode?form=invRegister")}
      onSubmit={validateEmailID}
    >
      <InviteeFields
        form={form}
        hasMiddleName
        grades={choosesGrade ? { label: text("default_grade", "User Type"), choices } : undefined}
      />
      <StepButtons>
        <Button id="lblCreateAccountBtn" type="submit" size="md">
          {text("createaccount_headertitle", "Create Account")}
        </Button>
      </StepButtons>
    </Step>
  );
}

if (requireSessionKeys("inviteCodeData")) openLaterStep(RegistrationForm);
