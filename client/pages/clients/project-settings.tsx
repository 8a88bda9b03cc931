/*
 * Shows the settings of one project as a column form in which each change is confirmed and saved
 * by itself. The time zone and the flags all go out through the request setProjectTimeZone, each
 * with nothing but the project's id and the changed field. The controls get the promise of the
 * save back, and that tells them whether to keep the new choice or return to the stored one. The
 * lists of choices come from the caller, so nothing is loaded here.
 */
import type { Answer } from "../../../contract/subjects";
import { save } from "../../common/request/save";
import { text } from "../../common/texts/labels";
import { Fields } from "../../parts/form/record-form";
import { root } from "./messages";
import { confirmed, FlagSetting, ListSetting, ReadOnly } from "./setting";
import { type PickLists, type RegisterType, reportingTypes } from "./use-lists";

interface Props {
  project: Required<Answer<typeof root, "loadUserProjectsAscOrder">>["projects"][number];
  registerType: RegisterType;
  lists: PickLists;
}

/** Field, element id, heading, and the question's dialog, label key and subject. */
const projectFlags = [
  [
    "otpAuthFlag",
    "editOTPAuthentication",
    text("client_mfa", "Multifactor authentication(MFA)"),
    "Confirm_ResetAuthentication",
    "otpAuthForClient",
    "the Multifactor authentication(MFA)",
  ],
  [
    "escaltionFlag",
    "editEscalation",
    text("client_escalationAlerts", "Auto Escalation Alerts"),
    "Confirm_ResetEscalation",
    "escalationConfirmForClient",
    "the Auto Escalation Alerts",
  ],
  [
    "surveyFlag",
    "editSurveyFlag",
    text("client_survey", "Is Survey"),
    "Confirm_ResetSurvey",
    "confirmSurveyLbl",
    "the survey",
  ],
  [
    "junkEmailFlag",
    "editJunkEmailFlag",
    text("client_junkEmail", "Junk email activation"),
    "Confirm_ResetJunkEmail",
    "confirmJunkEmailLbl",
    "the junk email process",
  ],
] as const;

export function ProjectSettings({ project, registerType, lists }: Props) {
  const { timezone } = project;
  const projectId = String(project.projectId);
  const zoneQuestion = `${text("reset_timeZone", " Are you sure you want to change the Time Zone for School?")} ${project.projectName}`;
  const askZone = confirmed("Confirm_ResetTimeZone", zoneQuestion, "setProjectTimeZone");
  // A stored zone that the list lacks is put in front as an option labelled with its own id, as
  // the select would otherwise have no entry for the stored value. With "A" stored and B and C
  // listed, the choices are A, B, C; with an empty list, A alone.
  const hasZone = lists.timeZones.some(({ value }) => value === timezone);
  return (
    <Fields columns>
      <div id="TimeZoneDiv">
        <ListSetting
          id="selTimeZoneForProject"
          label={text("default_timezone", "Time Zone")}
          choices={hasZone ? lists.timeZones : [{ value: timezone, label: timezone }, ...lists.timeZones]}
          stored={timezone}
          onSave={(timeZoneId) => save(root, "setProjectTimeZone", { timeZoneId, projectId }, askZone)}
        />
      </div>
      <ReadOnly
        id="selProjectCode"
        label={text("clien_project_projectcode", "Company Code")}
        value={project.projectCode}
      />
      {registerType === "INV" && (
        <ReadOnly
          id="selProjectResponder"
          label={text("client_responderType", "Responder Type")}
          value={reportingTypes.find(({ value }) => value === project.isSingleReporting)?.label}
        />
      )}
      {projectFlags.map(([field, id, label, dialog, key, what]) => {
        const question = text(key, `Are you sure you want to change ${what}?`);
        // The operation named here goes into the answer texts only. The request itself is the one
        // named in the save below.
        const how = confirmed(dialog, question, "setOTPAuthAndEscalationByProject");
        // The field name serves twice, to read the stored flag and as the computed key of the
        // request. Switching the survey off for project 12 sends projectId "12" and surveyFlag
        // "N", and no other flag.
        return (
          <FlagSetting
            key={id}
            id={id}
            label={label}
            stored={project[field]}
            onSave={(flag) => save(root, "setProjectTimeZone", { projectId, [field]: flag }, how)}
          />
        );
      })}
    </Fields>
  );
}
