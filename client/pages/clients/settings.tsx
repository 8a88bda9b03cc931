/*
 * Holds the forms for the settings of a client and of a project, both built from one control that
 * shows a choice at once and takes it back when the save gives nothing. A change runs from the
 * control through its store callback into a save, which carries a confirming question and the way
 * to report the outcome. The forms keep no copy of what is stored. They read it from the client or
 * project passed in, so a saved change is settled when the caller passes the new value down.
 */
import { Group, NativeSelect, Radio, TextInput } from "@mantine/core";
import { useState } from "react";
import type { Answer } from "../../../contract/subjects";
import { text } from "../../common/labels";
import { save } from "../../common/request/save";
import { Fields } from "../../parts/form/record-form";
import { root, telling } from "./result";
import { none, type Option, type PickLists, withPlaceholder } from "./use-lists";

export type RegisterType = "SFTP" | "INV";
type Flag = "Y" | "N";
/**
 * Required takes any optional mark off the list in the answer, so that [number] can pick out the
 * type of one entry.
 */
type Client = Required<Answer<typeof root, "getClientByRegType">>["clients"][number];
type Project = Required<Answer<typeof root, "loadUserProjectsAscOrder">>["projects"][number];

/**
 * Serves as a lookup from the stored flag to its wording: "Y" gives "Single Reporting". A value in
 * neither entry finds nothing, and the field then gets undefined.
 */
export const reportingTypes = [
  { value: "Y", label: "Single Reporting" },
  { value: "N", label: "All Reporting" },
];

interface SettingProps<Value> {
  id: string;
  label: string;
  value: Value;
  /** Without them it is a flag. */
  choices?: Option[];
  /** Asks and saves; gives nothing where the value stays as it was. */
  store(value: Value): Promise<unknown>;
}

/** Shows a choice while it is asked about and saved, and otherwise what the service holds. */
function Setting<Value extends string>({ id, label, value, choices, store }: SettingProps<Value>) {
  // Remembers the choice together with the stored value it was made against. A change of that
  // stored value is the sign that the choice has been overtaken.
  const [chosen, setChosen] = useState<{ value: Value; insteadOf: Value }>();
  // Setting state while rendering makes React render again at once, before an outdated choice
  // reaches the screen. The condition is false in the next pass, so this can't loop. With "Y"
  // stored and "N" chosen, insteadOf is "Y"; once the service's "N" comes in as value, the two
  // differ and the choice is dropped.
  if (chosen && chosen.insteadOf !== value) setChosen(undefined);
  const shown = chosen?.value ?? value;
  // The choice is set before the wait, so the control shows it while the question is open. A falsy
  // result takes it back and the stored value shows again. After a truthy one it stays, which
  // bridges the time until the new value arrives and avoids a flicker back to the old one.
  const choose = async (next: string) => {
    setChosen({ value: next as Value, insteadOf: value });
    if (!(await store(next as Value))) setChosen(undefined);
  };
  // The presence of the list decides the control, not its length, so an empty list still gives a
  // select.
  if (choices)
    return (
      <NativeSelect
        id={id}
        label={label}
        data={choices}
        value={shown}
        styles={{ input: { color: shown === none ? "var(--ink-soft)" : undefined } }}
        onChange={(event) => choose(event.currentTarget.value)}
      />
    );
  return (
    <Radio.Group id={id} name={id} label={label} value={shown} onChange={choose}>
      <Group h={36}>
        <Radio value="Y" label="Enable" />
        <Radio value="N" label="Disable" />
      </Group>
    </Radio.Group>
  );
}

/**
 * Joins the question to put before the save with the options for reporting its outcome. The id
 * names the question's dialog, while the outcome appears in the default dialog, as no dialog id is
 * passed on to telling.
 */
const confirmed = (id: string, message: string, operation: string) => ({
  ask: { id, title: text("default_confirmmessage", "Confirm Message"), message },
  ...telling(operation),
});

interface ClientProps {
  client: Client;
  projectId?: number;
  registerType: RegisterType;
  lists: PickLists;
}

/**
 * Where no project is given, the -1 travels as "-1" in the request that activates the client.
 */
export function ClientSettings({ client, projectId = -1, registerType, lists }: ClientProps) {
  const { clientName } = client;
  const clientId = String(client.clientId);
  // With || instead of ??, an id of 0 counts as not set, just like null or undefined. All of them
  // become the value none, for which the control uses the softer colour.
  const place = {
    countryId: String(client.countryId || none),
    languageId: String(client.languageId || none),
  };
  // Country and language share one request that carries both, so the one that stays has to be sent
  // along. The change is spread after the stored pair and wins: with country "1" and language "2"
  // stored, a change to country "3" sends "3" and "2". The names of both go as the text "null",
  // not as a null value, and the client's name also fills clientCode.
  const setCountryAndLangByClient = (change: Partial<typeof place>, dialog: string, question: string) =>
    save(
      root,
      "setCountryAndLangByClient",
      {
        clientId,
        clientName,
        clientCode: clientName,
        ...place,
        ...change,
        countryName: "null",
        language: "null",
        registerType,
      },
      confirmed(dialog, `${question} ${clientName}?`, "setCountryAndLangByClient"),
    );
  // The password-reset flag is sent together with the client's activation flag as it is stored, so
  // that request depends on a current client being passed in.
  return (
    <Fields columns>
      <Setting
        id="selProjectCountry"
        label={text("client_country", "Country")}
        value={place.countryId}
        choices={withPlaceholder(text("country_selectccodeplaceholder", "Select Country"), lists.countries)}
        store={(countryId) =>
          setCountryAndLangByClient(
            { countryId },
            "Confirm_ResetCountry",
            text("reset_country", " Are you sure you want to change the Country for Client"),
          )
        }
      />
      <Setting
        id="selProjectLanguage"
        label={text("default_language", "Language")}
        value={place.languageId}
        choices={withPlaceholder(text("language_selectccodeplaceholder", "Select Language"), lists.languages)}
        store={(languageId) =>
          setCountryAndLangByClient(
            { languageId },
            "Confirm_ResetLanguage",
            text("reset_language", " Are you sure you want to change the Language for Client"),
          )
        }
      />
      <Setting<Flag>
        id="editClientActivation"
        label="Is Client"
        value={client.active}
        store={(clientActivationFlag) =>
          save(
            root,
            "setClientActivation",
            { clientId, projectId: String(projectId), clientActivationFlag },
            confirmed(
              "Confirm_ClientActivation",
              text(
                "confirmClientActivationLbl",
                "Are you sure you want to change the Client Activate/Deactivate status?",
              ),
              "setClientActivation",
            ),
          )
        }
      />
      <Setting<Flag>
        id="passResetQueActivation"
        label="Is Password-Reset Que."
        value={client.isPassResetQue}
        store={(isPassResetQue) =>
          save(
            root,
            "setPassResQueActivation",
            { clientId, isPassResetQue, clientActivationFlag: client.active },
            confirmed(
              "Confirm_PassResQueActivation",
              text(
                "passResetQueActivationLblm",
                "Are you sure you want to change the Password-Reset Questions Status?",
              ),
              "setPassResetQueActivation",
            ),
          )
        }
      />
    </Fields>
  );
}

/**
 * The order within each entry matters, as ProjectSettings takes the parts by position: field,
 * element id, heading, dialog id, label key and the subject of the question. The const assertion
 * keeps the field names as literal types, without which project[field] would not type-check.
 */
const projectFlags = [
  [
    "otpAuthFlag",
    "editOTPAuthentication",
    "Multifactor authentication(MFA)",
    "Confirm_ResetAuthentication",
    "otpAuthForClient",
    "the Multifactor authentication(MFA)",
  ],
  [
    "escaltionFlag",
    "editEscalation",
    "Auto Escalation Alerts",
    "Confirm_ResetEscalation",
    "escalationConfirmForClient",
    "the Auto Escalation Alerts",
  ],
  ["surveyFlag", "editSurveyFlag", "Is Survey", "Confirm_ResetSurvey", "confirmSurveyLbl", "the survey"],
  [
    "junkEmailFlag",
    "editJunkEmailFlag",
    "Junk email activation",
    "Confirm_ResetJunkEmail",
    "confirmJunkEmailLbl",
    "the junk email process",
  ],
] as const;

export function ProjectSettings({
  project,
  registerType,
  lists,
}: { project: Project } & Pick<ClientProps, "registerType" | "lists">) {
  const { timezone, otpAuthFlag, escaltionFlag, surveyFlag, junkEmailFlag } = project;
  const projectId = String(project.projectId);
  // The base for saving a flag: the zone and all four flags as they are now. The changed flag is
  // spread over it, so switching surveyFlag from "Y" to "N" sends "N" for it and the stored values
  // for the rest. The time zone setting doesn't use this base and sends only the zone and the
  // project's id.
  const stored = { timeZoneId: timezone, projectId, otpAuthFlag, escaltionFlag, surveyFlag, junkEmailFlag };
  const zoneQuestion = `${text("reset_timeZone", " Are you sure you want to change the Time Zone for School?")} ${project.projectName}`;
  // Guards against a stored zone that is not among the choices. It is then added in front with its
  // id as the label, so that the select can show it.
  const hasZone = lists.timeZones.some(({ value }) => value === timezone);
  return (
    <Fields columns>
      <Setting
        id="selTimeZoneForProject"
        label={text("default_timezone", "Time Zone")}
        value={timezone}
        choices={hasZone ? lists.timeZones : [{ value: timezone, label: timezone }, ...lists.timeZones]}
        store={(timeZoneId) =>
          save(
            root,
            "setProjectTimeZone",
            { timeZoneId, projectId },
            confirmed("Confirm_ResetTimeZone", zoneQuestion, "setProjectTimeZone"),
          )
        }
      />
      {registerType === "INV" && (
        <TextInput
          id="selProjectResponder"
          label={text("client_responderType", "Responder Type")}
          variant="filled"
          readOnly
          value={reportingTypes.find(({ value }) => value === project.isSingleReporting)?.label}
        />
      )}
      {projectFlags.map(([field, id, label, dialog, key, what]) => (
        <Setting<Flag>
          key={id}
          id={id}
          label={label}
          value={project[field]}
          store={(flag) =>
            save(
              root,
              "setProjectTimeZone",
              { ...stored, [field]: flag },
              confirmed(
                dialog,
                text(key, `Are you sure you want to change ${what}?`),
                "setOTPAuthAndEscalationByProject",
              ),
            )
          }
        />
      ))}
    </Fields>
  );
}
