/*
 * Draws the input fields of the registration forms. It holds no state: values, errors and change
 * handlers come from the form object, whose `getInputProps` is spread into each input. The caller
 * decides by its props whether a middle name and a user type are asked for.
 */
import { Group, NativeSelect, Radio, TextInput } from "@mantine/core";
import type { Query } from "../../../common/request/use-service";
import { text } from "../../../common/texts/labels";
import { keyedOptions, withPlaceholder } from "../../../parts/form/options";
import { QueryError } from "../../../parts/not-loaded";
import classes from "../steps/credentials.module.css";
import { asTyped } from "../steps/step";
import type { InviteeForm } from "./invitee-form";

/**
 * The small field components below take the same props as the whole, though they use only `form`.
 */
interface Props {
  form: InviteeForm;
  /** Without them nobody has to choose. */
  userTypes?: Query<{ grade: { key: string; value: string }[] }>;
  hasMiddleName?: boolean;
}

/**
 * The label text doubles as placeholder, and the id goes to the label element, not to the input.
 */
const named = (id: string, label: string) => ({ label, labelProps: { id }, placeholder: label });

/**
 * Leaving the field asks the service whether the name is free, but not while it is empty. `onBlur`
 * stands after the spread form props, so it wins over one that they might contain. The line below
 * the input is a status region, so screen readers announce the good news without a change of
 * focus.
 */
const LoginNameField = ({ form }: Props) => (
  <div>
    <TextInput
      id="txtUserName"
      {...named("lblUserName", text("default_username", "User Name"))}
      required
      autoComplete="username"
      maxLength={200}
      {...asTyped}
      {...form.getInputProps("userName")}
      onBlur={() => form.values.userName && form.validateUserName()}
    />
    <div id="errortxtUserNameAvailable" className={classes.available} role="status">
      {form.isNameFree && text("userNameAvailable", "User name is available.")}
    </div>
  </div>
);

/**
 * The form starts with `M`, so one of the two is chosen from the beginning.
 */
const GenderField = ({ form }: Props) => (
  <Radio.Group
    name="optradio"
    label={<span id="lblGender">{text("default_gender", "Gender")}</span>}
    required
    {...form.getInputProps("gender")}
  >
    <Group mt={8} gap="xl">
      <Radio value="M" label={<span id="lblMale">{text("default_boy", "Male")}</span>} />
      <Radio value="F" label={<span id="lblFemale">{text("default_girl", "Female")}</span>} />
    </Group>
  </Radio.Group>
);

/**
 * Each row gives the form field, input id, label id, text key, English text and autocomplete
 * token. `as const` keeps the field names as literal types, which the comparison and the form's
 * lookups rely on.
 */
const names = [
  ["firstName", "txtFirstName", "lblFirstName", "default_firstname", "First Name", "given-name"],
  ["middleName", "txtMiddleName", "lblMiddleName", "default_middlename", "Middle Name", "additional-name"],
  ["lastName", "txtLastName", "lblLastName", "default_lastname", "Last Name", "family-name"],
] as const;

export function InviteeFields({ form, userTypes, hasMiddleName }: Props) {
  // Without `hasMiddleName` two of the three rows remain. The middle name, where shown, is the one
  // that may stay empty.
  const asked = names.filter(([field]) => hasMiddleName || field !== "middleName");
  return (
    <>
      <LoginNameField form={form} />
      {asked.map(([field, id, labelId, key, english, autoComplete]) => (
        <TextInput
          key={field}
          id={id}
          {...named(labelId, text(key, english))}
          required={field !== "middleName"}
          autoComplete={autoComplete}
          maxLength={100}
          {...form.getInputProps(field)}
        />
      ))}
      <GenderField form={form} />
      {userTypes && (
        <div id="gradeDiv">
          <NativeSelect
            id="selGradeNewUSer"
            label={text("default_grade", "User Type")}
            required
            data={withPlaceholder(text("default_selectcombo", "Select"), keyedOptions(userTypes.data?.grade))}
            {...form.getInputProps("gradeId")}
          />
          <QueryError of={userTypes} />
        </div>
      )}
      <TextInput
        id="registertxtEmailId"
        {...named("lblEmail", text("default_email", "Email"))}
        required
        inputMode="email"
        autoComplete="email"
        maxLength={200}
        {...asTyped}
        {...form.getInputProps("email")}
      />
    </>
  );
}
