/*
 * Wraps the translated textarea with a length limit and the ids of its translation dialog. An
 * untouched recorded text raises the limit to its own length: with a limit of 500 and a recorded
 * text of 620, 620 applies until the first change and 500 after it.
 */
import type { ComponentProps } from "react";
import { maxLength } from "../../../../contract/limits";
import type { TranslateDialogIds } from "../../../parts/translate-dialog";
import { TranslatedTextarea } from "../../../parts/translated-textarea";
import { useKind } from "../inbox-kind";

/**
 * Keyed by the id of the textarea. Each has ids of its own, since an id may occur only once in a
 * page. A textarea that is not listed gets undefined.
 */
const dialogs: Record<string, TranslateDialogIds> = {
  requestdetails: {
    dialog: "dialog-form",
    source: "lblSourceText",
    result: "lblDestText",
    notice: "autoDetectTranslate",
    target: "translateTextSelect",
  },
  txtTeacherReplyText: {
    dialog: "dialog-form_additional",
    source: "lblSourceText1",
    result: "lblDestText1",
    notice: "autoDetectTranslate1",
    target: "translateTextSelect1",
  },
  pendingrequestdetails: {
    dialog: "dialog-form-pending-r",
    source: "lblPendingText",
    result: "lblPendingDestText",
    notice: "autoDetectPendingTranslate",
    target: "translatePendingTextSelect",
  },
  pendingtxtTeacherReplyText: {
    dialog: "dialog-form-pending-reply",
    source: "lblPendingReplyText",
    result: "lblPendingReplyDestText",
    notice: "autoDetectPendingReplyTranslate",
    target: "translatePendingReplyTextSelect",
  },
};

/**
 * The limit is worked out here, so callers cannot pass one.
 */
type Props = Omit<ComponentProps<typeof TranslatedTextarea>, "maxLength"> & {
  id: string;
  /** What was recorded may stay as it is, however long. */
  stored?: string;
};

/** What a manager writes. */
export const CaseTextarea = ({ stored = "", ...props }: Props) => (
  <TranslatedTextarea
    {...props}
    maxLength={props.value === stored ? Math.max(maxLength.writing, stored.length) : maxLength.writing}
    dialogIds={useKind().translates ? dialogs[props.id] : undefined}
  />
);
