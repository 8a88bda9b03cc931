/*
 * Draws the inputs that fill in a client or project, all bound to one form that the caller owns. A
 * name is checked with the service when its field is left, the phone number is cleaned while it is
 * typed, and the lists write their choice straight to the form. The form's `mode` decides whether
 * country and language can be chosen or are shown from the existing client. A change of that mode
 * empties the other values except the reporting choice, so nothing typed for one mode is saved in
 * the other.
 */
import { Group, NativeSelect, Radio, TextInput } from "@mantine/core";
import type { UseFormReturnType } from "@mantine/form";
import { useRef } from "react";
import { digitsOf, plainNumber } from "../../../contract/contact-rules";
import { callRestWebService } from "../../common/request";
import { tellOutcome } from "../../common/request/outcome";
import { text } from "../../common/texts/labels";
import { changeOnceTyped } from "../../common/typed/composed-words";
import type { Option } from "../../parts/form/options";
import { none, withPlaceholder } from "../../parts/form/options";
import { FullRow } from "../../parts/form/record-form";
import { blank, nameFields, type Values } from "./creation-rules";
import { dialogBoxDisplay, root, saveOptions } from "./messages";
import type { Clients, PickLists } from "./use-lists";

type Client = Clients["clients"][number];

interface Props {
  form: UseFormReturnType<Values>;
}

interface NameProps extends Props {
  field: keyof ReturnType<typeof nameFields>;
  /** The client that gets the project, where it exists. */
  clientCode?: string;
}

/** Checks its text when it is left: first the signs of a code, then whether it is still free. */
export function NameField({ form, field, clientCode }: NameProps) {
  // This `mode` is the number that names the field to the service, not the form's own mode, which
  // is "newrecord" or "editrecord".
  const { mode, name, label, placeholder, taken } = nameFields()[field];
  // A ref, as the text at entry is just compared later and needs no new render.
  const onEntering = useRef("");
  // The value goes first: setting a value clears the field's error in Mantine, so an error set
  // before it would be lost.
  const empty = (error?: string) => {
    form.setFieldValue(field, "");
    if (error) form.setFieldError(field, error);
  };
  const validateTextEnteredandsave = async () => {
    // Read once when the field is left, so `typed` and the names sent belong together even if the
    // form changes during the request.
    const { clientcode, clientname, projectcode, projectname, [field]: typed } = form.getValues();
    const isCode = field === "clientcode" || field === "projectcode";
    // The signs are checked only if the text has changed since the field was entered. "AB-1" is
    // emptied with an error. So is a code that was deleted, since the pattern wants at least one
    // sign; a field entered and left empty gets past this and stops quietly at the next check.
    if (isCode && typed !== onEntering.current && !/^[A-Za-z0-9]+$/.test(typed))
      return empty(`${name} should be alphanumeric`);
    if (!typed) return;
    // For an existing client the form's own client code is blank, so the code passed in takes its
    // place.
    const names = { clientcode: clientCode ?? clientcode, clientname, projectcode, projectname };
    // The person goes on typing meanwhile.
    const check = callRestWebService(root, "validateClientProjectCodeandName", { mode, ...names });
    // Only response code 200 counts as success; 100 is told with the field's own `taken` text.
    await tellOutcome(check, {
      isSuccess: ({ responseCode }) => responseCode === 200,
      texts: {
        ...saveOptions("validateTextEnteredandsave").texts,
        100: taken,
        refused: text("default_error", "ERROR"),
      },
      notify(message, answer) {
        // The text is dropped only if an answer came and the field still holds what was checked.
        // If "AB1" was sent and "AB12" stands there by now, the newer text stays and is checked
        // when the field is left again.
        if (answer && form.getValues()[field] === typed) empty();
        return dialogBoxDisplay(message);
      },
    });
  };
  // "Client Code" becomes "ClientCode", which gives the ids `txtClientCode` and `ClientCodeError`.
  // Only the first blank is replaced, which is enough for names of two words.
  const id = name.replace(" ", "");
  return (
    <TextInput
      id={`txt${id}`}
      label={label}
      placeholder={placeholder}
      required
      maxLength={100}
      errorProps={{ id: `${id}Error` }}
      {...form.getInputProps(field, { withFocus: false })}
      onFocus={() => {
        // Taken anew at each entry, so the comparison on leaving is about this visit alone.
        onEntering.current = form.getValues()[field];
      }}
      onBlur={validateTextEnteredandsave}
    />
  );
}

export function EmergencyNumberField({ form }: Props) {
  const field = "emergencyContactNumber";
  const label = text("emergencyContact", "Emergency Contact Number");
  // Gets the cleaned number for the form and the text as typed for the check. The error has to
  // follow the value, because setting the value clears it.
  const type = (digits: string, typed: string) => {
    form.setFieldValue(field, digits);
    // Digits, blanks and the signs ()+./- are let through, as people write them in phone numbers.
    // A letter, as in "12a", gives the error.
    if (/[^\d\s()+./-]/.test(plainNumber(typed)))
      form.setFieldError(field, text("inviteCode_LimitError", "Please enter a valid number"));
  };
  return (
    <TextInput
      id="txtEmergencyContactNumber"
      label={label}
      placeholder={label}
      required
      inputMode="numeric"
      maxLength={20}
      errorProps={{ id: "ContactNoError" }}
      {...form.getInputProps(field)}
      {...changeOnceTyped(digitsOf, type)}
    />
  );
}

interface ListProps extends Props {
  id: string;
  field: keyof Values;
  label: string;
  placeholder: string;
  options: Option[];
  /** Why the options could not be loaded. */
  error?: string;
}

/**
 * The load error is spread in only when there is one. Passed as undefined after the form's props,
 * it would wipe out the field's own fault.
 */
export const ListField = ({ form, field, placeholder, options, error, ...props }: ListProps) => (
  <NativeSelect
    {...props}
    required
    data={withPlaceholder(placeholder, options)}
    {...form.getInputProps(field)}
    {...(error && { error })}
  />
);

/**
 * For an existing client the list is disabled and shows the client's value, not the form's;
 * without a chosen client it shows `none`. The form's country and language stay unset then, and
 * `faultsOf` doesn't ask for them in that mode.
 */
interface PlaceProps {
  id: string;
  /**
   * With `Id` added, this names the client's property: "country" reads `countryId`. A further
   * field would need a property of that pattern.
   */
  field: "country" | "language";
  label: string;
  placeholder: string;
  options: Option[];
}

/** A project has the country and language of its client. */
const PlaceField = ({ form, client, ...props }: Props & PlaceProps & { client?: Client }) =>
  form.values.mode === "newrecord" ? (
    <ListField form={form} {...props} />
  ) : (
    <NativeSelect
      id={props.id}
      label={props.label}
      disabled
      data={withPlaceholder("", props.options)}
      value={client?.[`${props.field}Id`] ?? none}
    />
  );

/**
 * The time zone belongs to the project, so it is open to choice in both modes.
 */
export const LocaleFields = ({ form, lists, client }: Props & { lists: PickLists; client?: Client }) => (
  <>
    <ListField
      form={form}
      id="selTimeZone"
      field="timeZoneId"
      label={text("default_timezone", "Time Zone")}
      placeholder={text("selectTimeZone", "Select time zone.")}
      options={lists.timeZones}
    />
    <PlaceField
      form={form}
      client={client}
      id="selCountry"
      field="country"
      label={text("client_country", "Country")}
      placeholder={text("country_selectccodeplaceholder", "Select Country")}
      options={lists.countries}
    />
    <PlaceField
      form={form}
      client={client}
      id="selLanguage"
      field="language"
      label={text("default_language", "Language")}
      placeholder={text("language_selectccodeplaceholder", "Select Language")}
      options={lists.languages}
    />
  </>
);

export function ModeField({ form, mayFoundClients }: Props & { mayFoundClients: boolean }) {
  // The radio group hands over a plain string. The cast holds because the two radios carry exactly
  // the two modes.
  const changeRecordAddingEditing = (mode: string) => {
    form.setValues({
      ...blank,
      mode: mode as Values["mode"],
      isSingleReporting: form.values.isSingleReporting,
    });
    // The project fields stay on screen in both modes, so a fault from the former mode must not
    // remain beside a field that was just emptied.
    form.clearErrors();
  };
  return (
    <FullRow>
      <Radio.Group name="clientProjectAddType" value={form.values.mode} onChange={changeRecordAddingEditing}>
        <Group>
          <Radio value="newrecord" label={text("clien_project_new", "New")} disabled={!mayFoundClients} />
          <Radio value="editrecord" label={text("clien_project_editclient", "Add To Existing")} />
        </Group>
      </Radio.Group>
    </FullRow>
  );
}
