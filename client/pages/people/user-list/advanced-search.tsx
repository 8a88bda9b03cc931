/*
 * Gathers criteria for the list of people in a form that stays mounted and is merely hidden while
 * closed, so its state lasts from one opening to the next. Submitting hands the criteria to
 * `onSearch`. The button for credentials passes them to `sendCreditionals` first, and searches
 * only if that succeeds. Both ways end in `close`, which empties part of the fields.
 */
import { Button, Checkbox, Input, NativeSelect, TextInput } from "@mantine/core";
import type { UseFormReturnType } from "@mantine/form";
import { useForm } from "@mantine/form";
import { IconMailForward, IconX } from "@tabler/icons-react";
import { useState } from "react";
import { text } from "../../../common/texts/labels";
import { IsValidDate } from "../../../common/typed/validators";
import { DateField } from "../../../parts/form/date-field";
import type { Option } from "../../../parts/form/options";
import { labelOf, withPlaceholder } from "../../../parts/form/options";
import { Fields, FormButtons } from "../../../parts/form/record-form";
import { IconButton } from "../../../parts/icon-button";
import { caption, genderOptions } from "../captions";
import classes from "../people.module.css";
import type { PickLists } from "../pick-lists";
import { noSearch, type Search } from "./criteria";
import { sendCreditionals } from "./send-credentials";

interface Props {
  /** The company that the list shows. */
  company: string;
  isOpen: boolean;
  lists: PickLists;
  projects: Option[];
  canSend: boolean;
  onSearch(criteria: Partial<Search>): void;
  onClose(): void;
}

/**
 * The value and the change handler arrive through the spread props of `getInputProps`, though the
 * type names only the label and the options.
 */
const Boxes = ({ options, ...props }: { options: Option[]; label: string }) => (
  <Checkbox.Group {...props}>
    <div className={classes.boxes}>
      {options.map((option) => (
        <Checkbox key={option.value} {...option} />
      ))}
    </div>
  </Checkbox.Group>
);

/** These are emptied whenever the panel closes, so it opens with the list's company; the other fields keep what they show. */
const emptied = { firstName: "", lastName: "", genders: [] as string[], projectId: "" };

/**
 * Class "0" is the value of the placeholder option. It becomes an empty criterion when
 * `lists.classes` has no label for it.
 */
const blank = { ...emptied, classId: "0", createdOn: "", grades: [] as string[] };

interface FieldProps extends Pick<Props, "lists" | "projects"> {
  form: UseFormReturnType<typeof blank>;
  /**
   * The project to show, which is the list's company while the form's own field is empty. It is
   * set after the spread input props, so that it wins over the form's value.
   */
  projectId: string;
}

function CriteriaFields({ form, lists, projects, projectId }: FieldProps) {
  const name = (field: "firstName" | "lastName") => ({
    label: caption(field),
    placeholder: caption(field),
    ...form.getInputProps(field),
  });
  return (
    <>
      <Fields columns>
        <TextInput {...name("firstName")} />
        <TextInput {...name("lastName")} />
        <Boxes label={caption("gender")} options={genderOptions()} {...form.getInputProps("genders")} />
        <NativeSelect
          label={caption("classId")}
          data={withPlaceholder(caption("select"), lists.classes, "0")}
          {...form.getInputProps("classId")}
        />
        <NativeSelect
          label={caption("project")}
          data={projects}
          {...form.getInputProps("projectId")}
          value={projectId}
        />
        <DateField
          keepsFaults
          label={caption("createdOn")}
          placeholder={caption("createdOn")}
          clearable
          {...form.getInputProps("createdOn")}
        />
      </Fields>
      <Boxes
        label={text("default_gradeselectoneormore", "Grade (Select one or more)")}
        options={lists.grades.map(({ label }) => ({ value: label, label }))}
        {...form.getInputProps("grades")}
      />
    </>
  );
}

export function AdvancedSearch({ company, isOpen, lists, projects, canSend, onSearch, onClose }: Props) {
  const form = useForm({
    initialValues: blank,
    validate: {
      // An empty day is allowed and does not restrict the search. A result of `false` counts as no
      // error.
      createdOn: (day) =>
        day !== "" && !IsValidDate(day) && text("default_validdob", "Please Enter Valid Date."),
    },
  });
  const [lacksCriteria, setLacksCriteria] = useState(false);
  const { firstName, lastName, genders, classId, createdOn, grades } = form.values;
  // Not written back to the form: an untouched field stays empty there and goes on following
  // `company`.
  const projectId = form.values.projectId || company;
  // One ticked gender restricts the search, while none or several give an empty string. Grades are
  // filtered from the offered list, so they come in its order and without any that it no longer
  // has: with A, B and C offered and C ticked before A, the result is A, C.
  const criteria = {
    firstName: firstName.trim(),
    lastName: lastName.trim(),
    gender: genders.length === 1 ? genders.join() : "",
    classText: labelOf(lists.classes, classId) ?? "",
    grades: lists.grades.map(({ label }) => label).filter((name) => grades.includes(name)),
  };
  // `setValues` merges what it is given, so the fields that `emptied` does not name survive. The
  // message about lacking criteria goes too, or it would still be there at the next opening.
  const close = () => {
    form.setValues(emptied);
    setLacksCriteria(false);
    onClose();
  };
  const search = (all: Partial<Search>) => {
    onSearch(all);
    close();
  };
  // This button does not submit the form, so the validation that `onSubmit` would run has to be
  // started by hand.
  const send = async () => {
    if (form.validate().hasErrors) return;
    // The length test fits the strings and the array of grades alike. Project and creation date
    // are not part of `criteria`, so a date alone still counts as empty and nothing is sent.
    const isEmpty = Object.values(criteria).every(({ length }) => length === 0);
    setLacksCriteria(isEmpty);
    // `noSearch` adds an empty `word`, so a search after sending names every criterion. A plain
    // submit leaves `word` out.
    const all = { ...noSearch, ...criteria, projectId, createdOn };
    if (!isEmpty && (await sendCreditionals(all))) search(all);
  };

  return (
    <form
      hidden={!isOpen}
      aria-label={text("inbox_advancedSearch", "Advanced search")}
      className={classes.advanced}
      onSubmit={form.onSubmit(() => search({ ...criteria, projectId, createdOn }))}
    >
      <IconButton icon={IconX} label={text("default_close", "Close")} onClick={close} />
      <CriteriaFields form={form} lists={lists} projects={projects} projectId={projectId} />
      <FormButtons>
        {canSend && (
          <Button variant="default" leftSection={<IconMailForward size={18} />} onClick={send}>
            {text("default_sendCredentials", "Send Login Credentials")}
          </Button>
        )}
        <Button type="submit">{text("default_search", "Search")}</Button>
      </FormButtons>
      {lacksCriteria && (
        <Input.Error role="alert" ta="right">
          {text("default_confirm_msg_sendCredentials_validation", "Please select search criteria.")}
        </Input.Error>
      )}
    </form>
  );
}
