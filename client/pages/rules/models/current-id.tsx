import { TextInput } from "@mantine/core";
import classes from "../rules.module.css";

/** The id of the record that the form's next save changes; 0 makes a new one. */
export const CurrentId = ({ label, id }: { label: string; id: number }) => (
  <TextInput className={classes.currentId} size="xs" label={label} value={id} readOnly />
);
