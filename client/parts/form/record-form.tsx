import { Button } from "@mantine/core";
import type { FormErrors, UseFormReturnType } from "@mantine/form";
import { type ReactNode, useRef, useState } from "react";
import { onShowMsgDialog } from "../../common/screen/dialogs";
import { text } from "../../common/texts/labels";
import classes from "./form.module.css";

interface Props<Values> {
  form: UseFormReturnType<Values>;
  /**
   * Runs once the fields are valid. The form is locked until it has ended, and keeps its values. Where it gives the answer
   * of a success, they are the stored ones from then on: what the next save gets as `before`.
   */
  onSave(values: Values, before: Values): unknown;
  /** Without it there is no Cancel button. */
  onCancel?(): void;
  saveLabel?: string;
  cancelLabel?: string;
  cancelId?: string;
  /** The analytics keys of the two buttons. */
  saveEvent?: string;
  cancelEvent?: string;
  /** Also says the first fault, in the order of the rules, in the message dialog or in the screen's own. */
  faultInDialog?: boolean | ((message: string) => Promise<unknown>);
  /** Fields stand side by side where there is room; see `FullRow`. */
  columns?: boolean;
  /** More buttons, before Cancel. */
  buttons?: ReactNode;
  children: ReactNode;
}

/** The fields of one record with Save and Cancel, for adding and editing alike. */
export function RecordForm<Values>({ form, onSave, onCancel, columns, children, ...props }: Props<Values>) {
  const element = useRef<HTMLFormElement>(null);
  const [isSaving, setSaving] = useState(false);
  const store = async (values: Values) => {
    if (isSaving) return;
    setSaving(true);
    try {
      if (await onSave(values, form.getInitialValues())) form.resetDirty();
    } finally {
      setSaving(false);
    }
  };
  const showFault = async (errors: FormErrors) => {
    const [path, message] = Object.entries(errors)[0] ?? [];
    const notify = props.faultInDialog === true ? onShowMsgDialog : props.faultInDialog;
    if (notify) await notify(String(message));
    element.current?.querySelector<HTMLElement>(`[data-path="${path}"]`)?.focus();
  };
  const submit = form.onSubmit(store, showFault);
  return (
    // A form in a dialog inside this one must not submit this one too.
    <form ref={element} noValidate onSubmit={(event) => event.target === element.current && submit(event)}>
      <Fields columns={columns}>{children}</Fields>
      <FormButtons>
        {props.buttons}
        {onCancel && (
          <Button
            id={props.cancelId}
            data-button-name={props.cancelEvent}
            variant="default"
            onClick={onCancel}
          >
            {props.cancelLabel ?? text("default_cancel", "Cancel")}
          </Button>
        )}
        <Button
          data-button-name={props.saveEvent}
          type="submit"
          aria-disabled={isSaving}
          className={classes.save}
        >
          {props.saveLabel ?? text("default_save", "Save")}
        </Button>
      </FormButtons>
    </form>
  );
}

export const Fields = ({ columns, children }: { columns?: boolean; children: ReactNode }) => (
  <div className={classes.fields} data-columns={columns || undefined}>
    {children}
  </div>
);

/** Takes the whole width of a form with columns. */
export const FullRow = ({ children }: { children: ReactNode }) => (
  <div className={classes.fullRow}>{children}</div>
);

export const FormButtons = ({ children }: { children: ReactNode }) => (
  <div className={classes.buttons}>{children}</div>
);

/** Fills a form with a stored record: its save can then tell what was changed. */
export function openRecord<Values>(form: UseFormReturnType<Values>, record: Values) {
  form.setValues(record);
  form.resetDirty();
}

/** Brings a form that was just filled into view: on a phone it stands below its list. */
export function focusField(id: string) {
  const field = document.getElementById(id);
  field?.scrollIntoView({ block: "center" });
  field?.focus({ preventScroll: true });
}
