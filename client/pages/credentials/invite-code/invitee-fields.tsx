import { Group, NativeSelect, Radio, TextInput } from "@mantine/core";
import { text } from "../../../common/labels";
import { keyedOptions } from "../../../parts/form/options";
import classes from "../steps/credentials.module.css";
import { asTyped } from "../steps/step";
import type { InviteeForm } from "./invitee-form";

interface Props {
  form: InviteeForm;
  /** Without it the block of the user type is left out. */
  grades?: { label: string; choices: { key: string; value: string }[] };
  hasMiddleName?: boolean;
}

const named = (id: string, label: string) => ({ label, labelProps: { id }, placeholder: label });

const LoginNameField = ({ form }: Props) => (
  <div>
    <TextInput
      id="txtUserName"
      {...named("lblUserName", text("default_username", "User Name"))}
      required
      autoComplete="username"
      maxLength={200}
      onBlur={form.onLeaveName}
      {...asTyped}
      {...form.inputProps("userName")}
    />
    <div id="errortxtUserNameAvailable" className={classes.available} role="status">
      {form.isNameFree && text("userNameAvailable", "User name is available.")}
    </div>
  </div>
);

const GenderField = ({ form }: Props) => (
  <Radio.Group
    name="optradio"
    label={<span id="lblGender">{text("default_gender", "Gender")}</span>}
    required
    value={form.values.gender}
    onChange={(gender) => form.change({ gender: gender as "M" | "F" })}
    size="md"
  >
    <Group mt={8} gap="xl">
      <Radio value="M" label={<span id="lblMale">{text("default_boy", "Male")}</span>} />
      <Radio value="F" label={<span id="lblFemale">{text("default_girl", "Female")}</span>} />
    </Group>
  </Radio.Group>
);

export function InviteeFields({ form, grades, hasMiddleName }: Props) {
  return (
    <>
      <LoginNameField form={form} />
      <TextInput
        id="txtFirstName"
        {...named("lblFirstName", text("default_firstname", "First Name"))}
        required
        autoComplete="given-name"
        maxLength={100}
        {...form.inputProps("firstName")}
      />
      {hasMiddleName && (
        <TextInput
          id="txtMiddleName"
          {...named("lblMiddleName", text("default_middlename", "Middle Name"))}
          autoComplete="additional-name"
          maxLength={100}
          {...form.inputProps("middleName")}
        />
      )}
      <TextInput
        id="txtLastName"
        {...named("lblLastName", text("default_lastname", "Last Name"))}
        required
        autoComplete="family-name"
        maxLength={100}
        {...form.inputProps("lastName")}
      />
      <GenderField form={form} />
      {grades && (
        <div id="gradeDiv">
          <NativeSelect
            id="selGradeNewUSer"
            label={grades.label}
            required
            data={keyedOptions(grades.choices)}
            {...form.inputProps("gradeId")}
          />
        </div>
      )}
      <TextInput
        id="registertxtEmailId"
        {...named("lblEmail", text("default_email", "Email"))}
        required
        type="email"
        autoComplete="email"
        maxLength={200}
        {...asTyped}
        {...form.inputProps("email")}
      />
    </>
  );
}
