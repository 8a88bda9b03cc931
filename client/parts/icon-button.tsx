import type { Icon } from "@tabler/icons-react";
import type { ComponentProps } from "react";
import classes from "./icon-button.module.css";

interface Props extends Pick<ComponentProps<"button">, "id" | "onClick" | "disabled" | "aria-expanded"> {
  icon: Icon;
  /** Its tooltip, and what a screen reader says. */
  label: string;
  /** Read out after the label: the row that it acts on. */
  subject?: string;
  /** A CSS colour. */
  color?: string;
}

/** A plain button: lists draw dozens of them, and the toolkit's own takes several times as long. */
export const IconButton = ({ icon: Glyph, label, subject, color, ...rest }: Props) => (
  <button
    type="button"
    {...rest}
    className={classes.button}
    style={{ color }}
    title={label}
    aria-label={subject ? `${label}: ${subject}` : label}
  >
    <Glyph size={20} />
  </button>
);
