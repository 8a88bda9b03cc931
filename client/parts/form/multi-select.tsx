import { MultiSelect as Field, type MultiSelectProps } from "@mantine/core";
import { useId } from "react";

/** Its name tells what is chosen, too: to a screen reader the toolkit's field is empty, however full it looks. */
export function MultiSelect(props: MultiSelectProps<string>) {
  const ownId = useId();
  const { id = ownId, labelProps } = props;
  const chosenId = `${id}-chosen`;
  return (
    <Field
      {...props}
      id={id}
      attributes={{ pillsList: { id: chosenId } }}
      aria-labelledby={`${labelProps?.id ?? `${id}-label`} ${chosenId}`}
    />
  );
}
