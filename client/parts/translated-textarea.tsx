/*
 * A long text field that can have a translation dialog behind a button in its right section. The
 * text belongs to the caller: typing and saving a translation both go out through the same
 * `onChange`, and the new text comes back in as `value`. The one state kept here is whether the
 * dialog is open. Button and dialog both hang on `dialogIds`, so neither appears without it.
 */
import { ActionIcon } from "@mantine/core";
import { IconLanguage } from "@tabler/icons-react";
import { type ComponentProps, useState } from "react";
import { text } from "../common/texts/labels";
import { translationLanguages } from "../common/texts/translation";
import { LongText } from "./form/long-text";
import { TranslateDialog, type TranslateDialogIds } from "./translate-dialog";

/**
 * `onChange` is declared anew because callers get the bare text, not the event that `LongText`
 * passes on.
 */
interface Props extends Omit<ComponentProps<typeof LongText>, "value" | "onChange"> {
  value: string;
  onChange(value: string): void;
  /** Of the dialog that puts the text into the reader's language before it is sent. Without them there is none. */
  dialogIds?: TranslateDialogIds;
}

/**
 * `field` is spread last, so a caller's `minRows`, `maxRows` or `rightSection` replaces the one
 * set here.
 */
export function TranslatedTextarea({ value, onChange, dialogIds, ...field }: Props) {
  const [isTranslating, setTranslating] = useState(false);
  const title = text("changeLanguage", "Change Language");
  return (
    <>
      <LongText
        value={value}
        onChange={(event) => onChange(event.currentTarget.value)}
        autosize
        minRows={3}
        maxRows={12}
        rightSection={
          dialogIds && (
            <ActionIcon
              variant="subtle"
              title={title}
              aria-label={title}
              onClick={() => setTranslating(true)}
            >
              <IconLanguage size={20} />
            </ActionIcon>
          )
        }
        {...field}
      />
      {dialogIds && (
        <TranslateDialog
          opened={isTranslating}
          onClose={() => setTranslating(false)}
          text={value}
          onSave={onChange}
          languages={translationLanguages()}
          ids={dialogIds}
        />
      )}
    </>
  );
}
