import { ActionIcon } from "@mantine/core";
import type { Icon } from "@tabler/icons-react";
import type { ComponentProps } from "react";

interface Props extends Pick<ComponentProps<"button">, "id" | "onClick" | "disabled" | "aria-expanded"> {
  icon: Icon;
  /** Its tooltip, and what a screen reader says. */
  label: string;
  /** Read out after the label: the row that it acts on. */
  subject?: string;
  color?: string;
  /** For a screen's main action. */
  variant?: "filled";
}

export const IconButton = ({ icon: Glyph, label, subject, ...rest }: Props) => (
  <ActionIcon
    variant="subtle"
    size="lg"
    title={label}
    aria-label={subject ? `${label}: ${subject}` : label}
    {...rest}
  >
    <Glyph size={20} />
  </ActionIcon>
);
