/*
 * Draws a button with a plus icon and an automatic left margin; the label also serves as its
 * tooltip unless a title is given, and id and onClick are passed on to the button.
 */
import { Button } from "@mantine/core";
import { IconPlus } from "@tabler/icons-react";
import classes from "./long-label.module.css";

export interface AddAction {
  label: string;
  title?: string;
  id?: string;
  /** The analytics key. */
  event?: string;
  onClick(): void;
}

/** The button that begins a new entry. */
export const AddButton = ({
  label,
  title = label,
  event,
  isPale,
  ...rest
}: AddAction & { isPale?: boolean }) => (
  <Button
    variant={isPale ? "light" : undefined}
    className={classes.wraps}
    ml="auto"
    leftSection={<IconPlus size={18} />}
    title={title}
    data-button-name={event}
    {...rest}
  >
    {label}
  </Button>
);
