/*
 * Holds the fields of a person in two sections, with small helpers for notes and closed fields
 * that other forms use as well. The state belongs to the form that is passed in; the sections bind
 * inputs to it and do not save anything. The exception is the list of superiors: when the login
 * type changes to or from the manager's, the organizational section exchanges that list for
 * another one which it remembers.
 */
import { Checkbox, type InputWrapperProps, NativeSelect, TextInput } from "@mantine/core";
import type { UseFormReturnType } from "@mantine/form";
import { type ComponentProps, type ReactNode, useRef, useState } from "react";
import { phoneSigns } from "../../../contract/contact-rules";
import { text } from "../../common/texts/labels";
import { changeOnceTyped } from "../../common/typed/composed-words";
import { MultiSelect } from "../../parts/form/multi-select";
import { withPlaceholder } from "../../parts/form/options";
import { Fields } from "../../parts/form/record-form";
import { caption, genderOptions, managerType, statusOptions } from "./captions";
import { invitationLanguage } from "./messages";
import classes from "./people.module.css";
import type { PersonValues } from "./person-rules";
import { onlySuperior, type PickLists } from "./pick-lists";

export const Section = ({ title, children }: { title: string; children: ReactNode }) => (
  <section className={classes.section}>
    <h3>{title}</h3>
    {children}
  </section>
);

/**
 * The caller's props are spread last, so a form can override the defaults here, such as label or
 * required. The placeholder disappears once something is chosen.
 */
export const ReportToField = (props: ComponentProps<typeof MultiSelect>) => (
  <MultiSelect
    label={caption("reportTo")}
    placeholder={props.value?.length ? undefined : caption("select")}
    required
    searchable
    limit={50}
    styles={{ inputField: { minWidth: 30 } }}
    {...props}
  />
);

/** Says something below a field. */
export const withNote = (
  description: string,
): Pick<InputWrapperProps, "description" | "inputWrapperOrder"> => ({
  description,
  inputWrapperOrder: ["label", "input", "description", "error"],
});

/** The address field where it is closed to the reader. */
export const lockedAddress = () => ({
  disabled: true,
  ...withNote(text("refusal_superiorsAddress", "Only an administrator can change this address.")),
});

/** For each choice of a user type: as a team lead, an ordinary teacher reads what pupils report about teachers. */
export const userTypeNote = (isStakeholder = false) =>
  withNote(
    isStakeholder
      ? text(
          "people_stakeholderReads",
          "Whoever joined as a stakeholder reads positive reports only, also those of employees, even as a team lead or manager, but all as an administrator. For all reports, save “Employee” first, then the new user type.",
        )
      : [
          text("people_whoAnswers", "Team leads and managers read and answer all reports of their company."),
          text("people_reportToAlone", "“Report To” alone lets nobody read an employee's reports."),
        ].join(" "),
  );

interface Props {
  form: UseFormReturnType<PersonValues>;
  lists: PickLists;
  isNew?: boolean;
  isStakeholder?: boolean;
  /**
   * Closes the address field and explains why below it.
   */
  isEmailLocked?: boolean;
  /**
   * Only enables or disables the checkbox. Clearing a flag that is no longer allowed is up to the
   * owner of the form.
   */
  canSetAdmin: boolean;
}

function UserInformation({ form, isNew, isEmailLocked }: Props) {
  // Limits the names to fields of this section, so that a misspelt one fails at compile time.
  // Where it is spread after a note or a lock, its own keys would win over theirs.
  const field = (name: "firstName" | "lastName" | "gender" | "cellPhone" | "email" | "address1") => ({
    label: caption(name),
    autoComplete: "off",
    ...form.getInputProps(name),
  });
  // The empty entry exists only while no gender is set. After a choice it is gone, so the select
  // cannot return to blank.
  const genders = form.values.gender ? genderOptions() : withPlaceholder("", genderOptions(), "");
  return (
    <Fields columns>
      <TextInput required maxLength={100} data-autofocus {...field("firstName")} />
      <TextInput required maxLength={100} {...field("lastName")} />
      <NativeSelect data={genders} {...field("gender")} />
      <TextInput
        inputMode="tel"
        maxLength={200}
        {...field("cellPhone")}
        {...changeOnceTyped(phoneSigns, (number) => form.setFieldValue("cellPhone", number))}
      />
      <TextInput
        required={isNew}
        inputMode="email"
        autoCapitalize="none"
        maxLength={254}
        {...(isNew && withNote(invitationLanguage()))}
        {...(isEmailLocked && lockedAddress())}
        {...field("email")}
      />
      <TextInput maxLength={500} {...field("address1")} />
    </Fields>
  );
}

function OrganizationalInformation({ form, lists, isStakeholder, canSetAdmin }: Props) {
  // True while the superiors are emptied and closed because the person has just been made a
  // manager in this form.
  const [isTop, setTop] = useState(false);
  /** The superiors of a manager, or of anybody else: whichever the form does not show now. */
  const others = useRef<string[]>(undefined);
  // Exchanges the superiors whenever the login type crosses the line between manager and anybody
  // else. Starting with ["7"], a change to manager stores ["7"] and shows []; changing back shows
  // ["7"] again and stores [].
  form.watch("loginTypeId", ({ previousValue, value }) => {
    const [wasTop, becomesTop] = [previousValue, value].map((type) => type === managerType);
    // A change between two types on the same side of the line keeps the superiors as they are.
    if (wasTop === becomesTop) return;
    // Somebody loaded as a manager is not closed here, so superiors that such a person already has
    // can still be edited.
    setTop(becomesTop === true && form.getInitialValues().loginTypeId !== managerType);
    // Must be read before the field is overwritten, or the list to remember would be lost.
    const { reportTo } = form.getValues();
    // Nothing is stored at the first crossing: a new manager then starts without superiors,
    // anybody else with what onlySuperior offers. The operator is ?? because a stored empty list
    // is a real choice and has to be restored as such.
    form.setFieldValue("reportTo", others.current ?? (becomesTop ? [] : onlySuperior(lists)));
    others.current = reportTo;
  });
  const field = (name: "grade" | "classId" | "loginTypeId" | "active") => ({
    label: caption(name),
    ...form.getInputProps(name),
  });
  // Superiors are optional for every manager, even where the field stays open, but required for
  // all others.
  return (
    <Fields columns>
      <NativeSelect
        required
        data={withPlaceholder(caption("select"), lists.grades, "0")}
        {...userTypeNote(isStakeholder)}
        {...field("grade")}
      />
      <NativeSelect
        required
        data={withPlaceholder(caption("select"), lists.classes, "0")}
        {...field("classId")}
      />
      <NativeSelect required data={lists.loginTypes} {...field("loginTypeId")} />
      <NativeSelect data={statusOptions()} {...field("active")} />
      <ReportToField
        data={isTop ? [] : lists.superiors}
        disabled={isTop}
        required={form.values.loginTypeId !== managerType}
        {...form.getInputProps("reportTo")}
      />
      <Checkbox
        className={classes.besideField}
        label={caption("isAdmin")}
        disabled={!canSetAdmin}
        {...form.getInputProps("isAdmin", { type: "checkbox" })}
      />
    </Fields>
  );
}

/** The fields of the add and the edit form. */
export const PersonFields = (props: Props) => (
  <>
    <Section title={caption("userInformation")}>
      <UserInformation {...props} />
    </Section>
    <Section title={caption("organizational")}>
      <OrganizationalInformation {...props} />
    </Section>
  </>
);
