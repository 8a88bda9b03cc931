import { Checkbox, Group } from "@mantine/core";
import type { UseFormReturnType } from "@mantine/form";
import { maxMessageLength, maxSubjectLength } from "../../../../contract/notices/constants";
import { text, textUnlessEnglish } from "../../../common/texts/labels";
import { LongText } from "../../../parts/form/long-text";
import { MultiChoice } from "../../../parts/form/multi-choice";
import { FullRow } from "../../../parts/form/record-form";
import { type Audience, type Chosen, captions } from "./audience";

export type Values = Chosen & { subject: string; message: string };

export function AudienceFields({ form, audience }: { form: UseFormReturnType<Values>; audience: Audience }) {
  const select = text("default_selectcombo", "Select");
  const choice = (name: keyof Chosen, label: string, placeholder = select) => ({
    id: name,
    label,
    placeholder,
    searchable: true,
    selectAll: text("grid_selectAll", "Select all"),
    isLoading: audience.isLoading,
    options: audience.options[name],
    value: form.values[name],
    onChange: (chosen: string[]) => form.setFieldValue(name, chosen),
  });
  return (
    <>
      <MultiChoice
        {...choice(
          "companies",
          text("pushnotification_school", "Company"),
          textUnlessEnglish("default_selectcombo", "Select School"),
        )}
        required
        data-path="companies"
        error={form.errors.companies}
        errorProps={{ className: "schoolselection-error" }}
      />
      <Checkbox.Group label={captions().gender} {...form.getInputProps("genders")}>
        <Group h={36}>
          {audience.options.genders.map((gender) => (
            <Checkbox key={gender.value} {...gender} />
          ))}
        </Group>
      </Checkbox.Group>
      <MultiChoice {...choice("departments", captions().department)} />
      <MultiChoice {...choice("userTypes", captions().userType)} />
    </>
  );
}

export const MessageFields = ({ form }: { form: UseFormReturnType<Values> }) => (
  <>
    <FullRow>
      <LongText
        id="notificationSubjectId"
        label={text("validationmesssageforsubject", "Subject")}
        required
        rows={1}
        maxLength={maxSubjectLength}
        errorProps={{ className: "message-error-subject" }}
        {...form.getInputProps("subject")}
      />
    </FullRow>
    <FullRow>
      <LongText
        id="notificationMessageId"
        label={text("default_message", "Message")}
        required
        rows={5}
        maxLength={maxMessageLength}
        errorProps={{ className: "message-error" }}
        {...form.getInputProps("message")}
      />
    </FullRow>
  </>
);
