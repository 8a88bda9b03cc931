import { TextInput } from "@mantine/core";
import type { UseFormReturnType } from "@mantine/form";
import { useRef } from "react";
import { text } from "../../common/labels";
import { save } from "../../common/request/save";
import { nameFields, type Values } from "./creation-rules";
import { dialogBoxDisplay, root, saveOptions } from "./result";

interface Props {
  form: UseFormReturnType<Values>;
}

/** Checks its text when it is left: first the signs, then whether it is still free. */
export function NameField({ form, field }: Props & { field: keyof ReturnType<typeof nameFields> }) {
  const { mode, name, label, placeholder, taken } = nameFields()[field];
  const onEntering = useRef("");
  const empty = (error?: string) => {
    form.setFieldValue(field, "");
    if (error) form.setFieldError(field, error);
  };
  const validateTextEnteredandsave = async () => {
    const { clientcode, clientname, projectcode, projectname, [field]: typed } = form.getValues();
    if (typed !== onEntering.current && !/^[A-Za-z0-9]+$/.test(typed))
      return empty(`${name} should be alphanumeric`);
    if (!typed) return;
    await save(
      root,
      "validateClientProjectCodeandName",
      { mode, clientcode, clientname, projectcode, projectname },
      {
        reload: false,
        isSuccess: ({ responseCode }) => responseCode === 200,
        texts: {
          ...saveOptions("validateTextEnteredandsave").texts,
          100: taken,
          refused: text("default_error", "ERROR"),
        },
        notify(message, answer) {
          if (answer && form.getValues()[field] === typed) empty();
          return dialogBoxDisplay(message);
        },
      },
    );
  };
  const id = name.replace(" ", "");
  return (
    <TextInput
      id={`txt${id}`}
      label={label}
      placeholder={placeholder}
      withAsterisk
      maxLength={100}
      errorProps={{ id: `${id}Error` }}
      {...form.getInputProps(field, { withFocus: false })}
      onFocus={() => {
        onEntering.current = form.getValues()[field];
      }}
      onBlur={validateTextEnteredandsave}
    />
  );
}

export function EmergencyNumberField({ form }: Props) {
  const field = "emergencyContactNumber";
  const label = text("emergencyContact", "Emergency Contact Number");
  const type = (typed: string) => {
    form.setFieldValue(field, typed.replace(/\D/g, ""));
    if (Number.isNaN(Number(typed)))
      form.setFieldError(field, text("inviteCode_LimitError", "Please enter a valid number"));
  };
  return (
    <TextInput
      id="txtEmergencyContactNumber"
      label={label}
      placeholder={label}
      withAsterisk
      inputMode="numeric"
      maxLength={20}
      errorProps={{ id: "ContactNoError" }}
      {...form.getInputProps(field)}
      onChange={(event) => type(event.currentTarget.value)}
    />
  );
}
