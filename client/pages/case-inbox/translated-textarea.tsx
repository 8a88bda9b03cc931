/*
 * Renders a text box whose content can be translated in a dialog and put back. The text belongs to
 * the caller: typing and the dialog's save both go through onChange, and only whether the dialog
 * is open is kept here. Where the kind of inbox does not translate, button and dialog are left out
 * and a plain growing box remains.
 */
import { ActionIcon, Textarea, type TextareaProps } from "@mantine/core";
import { IconLanguage } from "@tabler/icons-react";
import { useState } from "react";
import { text } from "../../common/texts/labels";
import { translationLanguages } from "../../common/texts/translation";
import { TranslateDialog } from "../../parts/translate-dialog";
import { useKind } from "./inbox-kind";

/** The elements of the translation dialog of each box. */
const dialogs: Record<
  string,
  [dialog: string, source: string, result: string, notice: string, target: string]
> = {
  requestdetails: [
    "dialog-form",
    "lblSourceText",
    "lblDestText",
    "autoDetectTranslate",
    "translateTextSelect",
  ],
  txtTeacherReplyText: [
    "dialog-form_additional",
    "lblSourceText1",
    "lblDestText1",
    "autoDetectTranslate1",
    "translateTextSelect1",
  ],
  pendingrequestdetails: [
    "dialog-form-pending-r",
    "lblPendingText",
    "lblPendingDestText",
    "autoDetectPendingTranslate",
    "translatePendingTextSelect",
  ],
  pendingtxtTeacherReplyText: [
    "dialog-form-pending-reply",
    "lblPendingReplyText",
    "lblPendingReplyDestText",
    "autoDetectPendingReplyTranslate",
    "translatePendingReplyTextSelect",
  ],
};

/**
 * The id is required, as the dialog's ids hang on it, and onChange gives the text itself and not
 * the event. Other properties pass through to Textarea and are spread last, so they win over those
 * set here, such as maxRows.
 */
interface Props extends Omit<TextareaProps, "id" | "value" | "onChange"> {
  id: string;
  value: string;
  onChange(value: string): void;
}

/** A text that can be put into the reader's language before it is sent. */
export function TranslatedTextarea({ id, value, onChange, ...field }: Props) {
  const { translates } = useKind();
  const [isTranslating, setTranslating] = useState(false);
  // The names must keep the order of the tuple in dialogs. Its keys are the ids that statuses
  // gives as ask and respond.comment, so renaming one there means renaming it here. An id without
  // an entry falls back to an empty list and leaves five empty strings, so the lookup does not
  // throw; a new box that translates needs an entry of its own.
  const [dialog = "", source = "", result = "", notice = "", target = ""] = dialogs[id] ?? [];
  const title = text("changeLanguage", "Change Language");
  return (
    <>
      <Textarea
        id={id}
        value={value}
        onChange={(event) => onChange(event.currentTarget.value)}
        autosize
        minRows={3}
        maxRows={12}
        rightSection={
          translates && (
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
      {translates && (
        <TranslateDialog
          opened={isTranslating}
          onClose={() => setTranslating(false)}
          text={value}
          onSave={onChange}
          languages={translationLanguages()}
          ids={{ dialog, source, result, notice, target }}
          texts={{
            title,
            placeholder: text("placeHolder_enterText", "Enter Text"),
            buttons: {
              reset: text("default_reset", "Reset"),
              save: text("default_btncloseconversation", "Save"),
              translate: text("msg_translate", "Translate"),
            },
          }}
        />
      )}
    </>
  );
}
