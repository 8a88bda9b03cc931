import { Button } from "@mantine/core";
import { useEffect } from "react";
import { leaveFor } from "../../../common/busy";
import { deployment } from "../../../common/deployment";
import { requireSessionKeys } from "../../../common/guards";
import { text } from "../../../common/labels";
import { session } from "../../../common/stores";
import { startEarlierEdition } from "../../sign-in/shared";
import { send } from "../steps/requests";
import { Step, StepButtons } from "../steps/step";
import { openLaterStep } from "../steps/visitor-page";
import { keepRegistration, resumeRegistration } from "./invite";
import { InviteeFields } from "./invitee-fields";
import { useInviteeForm } from "./invitee-form";
import { useInviteeMailbox } from "./invitee-mailbox";

function heading(): string {
  const userTypeCode = session.get("userTypeCode");
  if (userTypeCode === "TH") return text("responder_registration", "Respondent Registration");
  if (userTypeCode === "HM") return text("admin_registration", "Admin Registration");
  if (userTypeCode === "ST") return text("employee_registration", "Employee Registration");
  return text("registerAccount", "Register");
}

/** The code decides the user type, so the form has nothing to choose: it only keeps the id. */
async function getGradesByInviteCode() {
  if (session.get("gradeId")) return;
  const request = { inviteCode: session.get("inviteCodeVal")?.trim() ?? "", languageId: "1" };
  const answer = await send("restAdminWsUrl", "getGradesByInviteCode", request, { inBackground: true });
  const grade = answer?.dept?.slice(0, 3).find(({ value }) => value === session.get("userTypeName"));
  if (grade?.key) session.set("gradeId", grade.key);
}

function RegistrationForm() {
  const form = useInviteeForm("validateInviteCode");
  const { codeForm, prove } = useInviteeMailbox(form, session.get("inviteCodeVal") ?? "");
  useEffect(() => void getGradesByInviteCode(), []);

  async function validateEmailID() {
    const { userName, firstName, lastName, gender, email } = form.values;
    if (email && !form.isEmailValid()) return;
    if (!form.hasAll("userName", "firstName", "lastName", "email") || !(await form.awaitFreeName())) return;
    for (const [key, value] of Object.entries({ UserName: userName, firstName, lastName, gender, email }))
      session.set(key, value.trim());
    keepRegistration();
    await prove();
  }

  if (codeForm) return codeForm;
  return (
    <Step title={heading()} onBack={() => leaveFor("registerInviteCode")} onSubmit={validateEmailID}>
      <InviteeFields form={form} />
      <StepButtons>
        <Button variant="default" size="md" onClick={form.resetForm}>
          {text("default_reset", "Reset")}
        </Button>
        <Button type="submit" size="md">
          {text("oPaginate_sNext", "Next")}
        </Button>
      </StepButtons>
    </Step>
  );
}

resumeRegistration();
if (requireSessionKeys("inviteCodeVal")) {
  startEarlierEdition(deployment);
  openLaterStep(RegistrationForm);
}
