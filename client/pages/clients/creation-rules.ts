/*
 * Holds the empty record that the creation form starts from, the texts of the name fields and the
 * check for missing values. The type of the form's values is derived from the empty record, so a
 * field added there is known to the checks as well. The checks depend on the record's mode, and
 * their order carries through to the result.
 */
import { text } from "../../common/texts/labels";
import { none } from "../../parts/form/options";

/**
 * Texts start as "" and lists as `none`; `faultsOf` takes either as missing. The casts hold `mode`
 * and `isSingleReporting` to their two values, as both would otherwise be typed as plain strings.
 */
export const blank = {
  mode: "newrecord" as "newrecord" | "editrecord",
  existing: none,
  clientcode: "",
  clientname: "",
  projectcode: "",
  projectname: "",
  emergencyContactNumber: "",
  timeZoneId: none,
  country: none,
  language: none,
  registerType: none,
  isSingleReporting: "Y" as "Y" | "N",
};
export type Values = typeof blank;

/** The lists name a client by its code without blanks. */
export const listValue = (clientCode: string) => clientCode.replace(/\s/g, "_");

/** The four fields that must be free; `mode` names each to the service. */
export const nameFields = () => ({
  clientcode: {
    mode: "2",
    name: "Client Code",
    label: text("client_code", "Client Code"),
    placeholder: text("clien_project_clientcode", "Enter Client Code"),
    taken: text("clien_project_existccode", "Client Code Exist."),
  },
  clientname: {
    mode: "3",
    name: "Client Name",
    label: text("clien_project_clientnameedit", "Client Name"),
    placeholder: text("clien_project_clientname", "Enter Client Name"),
    taken: text("clien_project_existcname", "Client Name Exist."),
  },
  projectcode: {
    mode: "4",
    name: "Project Code",
    label: text("clien_project_projectcode", "Company Code"),
    placeholder: text("clien_project_company", "Enter Company Code"),
    taken: text("clien_project_existpcode", "Company Code Exist."),
  },
  projectname: {
    mode: "5",
    name: "Project Name",
    label: text("clien_project_projectname", "Company Name"),
    placeholder: text("clien_project_companyname", "Enter Company Name"),
    taken: text("clien_project_existpname", "Company Name Exist."),
  },
});

/** What is missing, in the order in which it is told. */
export function faultsOf(values: Values): Partial<Record<keyof Values, string>> {
  // Pairs the field with its message, or with false if it has a value. The false ones are filtered
  // out at the end.
  const missing = (field: keyof Values, message: string) =>
    [field, ["", none].includes(values[field]) && message] as const;
  const digits = values.emergencyContactNumber.length;
  // An empty number is left to `missing`. Both pairs have the same key, so the later one would
  // replace the other's message if both applied. Lengths of 3 to 20 pass; 2 and 21 are faults.
  const length = [
    "emergencyContactNumber",
    digits > 0 &&
      (digits < 3 || digits > 20) &&
      text("emergencyContactNo_error", "Please enter a valid contact number"),
  ] as const;
  // Needed in both modes. A new client's own names are asked before these, its language, country
  // and type after them.
  const project = [
    missing("projectcode", text("clien_project_enterpcode", "Enter Company Code.")),
    missing("projectname", text("clien_project_enterpname", "Enter Company Name.")),
    missing("emergencyContactNumber", text("enterEmergencyContact", "Enter emergency contact number.")),
    length,
    missing("timeZoneId", text("selectTimeZone", "Select time zone.")),
  ];
  // An existing client brings its country, language and register type along, so only the choice of
  // the client itself is checked in that mode.
  const checks =
    values.mode === "editrecord"
      ? [missing("existing", text("clien_project_selectccode", "Please Select Client")), ...project]
      : [
          missing("clientcode", text("clien_project_enterccode", "Enter Client Code.")),
          missing("clientname", text("clien_project_entercname", "Enter Client Name.")),
          ...project,
          missing("language", text("language_selectccodeplaceholder", "Select Language")),
          missing("country", text("country_selectccodeplaceholder", "Select Country")),
          missing("registerType", text("regType_msg", "Please select a Registration Type")),
        ];
  // The entries keep their order in the object, so its first value is the first fault to tell. An
  // empty object means that nothing is missing.
  return Object.fromEntries(checks.filter(([, fault]) => fault));
}
