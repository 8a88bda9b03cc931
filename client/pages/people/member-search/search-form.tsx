import { TextInput } from "@mantine/core";
import type { UseFormReturnType } from "@mantine/form";
import type { ReactNode } from "react";
import { RecordForm } from "../../../parts/form/record-form";
import { Panel } from "../../../parts/list-page";
import type { noDetails } from "./cell-search";

interface Props<Values> {
  form: UseFormReturnType<Values>;
  /** The labels of the text fields after the pickers. Without them there are no such fields. */
  detailLabels?: Record<keyof typeof noDetails, string>;
  onSearch(): unknown;
  onClear(): void;
  children: ReactNode;
}

/** The criteria of the help desk and of "Manage User". */
export function SearchForm<Values>({ form, detailLabels, onSearch, onClear, children }: Props<Values>) {
  return (
    <Panel>
      <RecordForm
        form={form}
        columns
        saveLabel="Search"
        cancelLabel="Clear"
        onSave={() => void onSearch()}
        onCancel={onClear}
      >
        {children}
        {Object.entries<string>(detailLabels ?? {}).map(([name, label]) => (
          <TextInput key={name} label={label} {...form.getInputProps(name)} />
        ))}
      </RecordForm>
    </Panel>
  );
}
