import { ActionIcon } from "@mantine/core";
import { IconChevronLeft, IconChevronRight } from "@tabler/icons-react";
import type { ReactNode } from "react";
import { text } from "../../common/labels";

interface Props {
  id: string;
  children: ReactNode;
  /** Each is missing where there is nothing to turn to. */
  onPrevious?(): void;
  onNext?(): void;
}

/** Where one is, with a way back and forth: through the pages of a list, and from case to case. */
export function Pager({ id, children, onPrevious, onNext }: Props) {
  const arrows = [
    { name: text("default_previous", "Previous"), turn: onPrevious, Arrow: IconChevronLeft },
    { name: text("default_next", "Next"), turn: onNext, Arrow: IconChevronRight },
  ];
  return (
    <div id={id} className="pager">
      <span className="pager-range">{children}</span>
      {arrows.map(({ name, turn, Arrow }) => (
        // Stays reachable at the end of the road, so that the keyboard does not lose its place.
        <ActionIcon
          key={name}
          variant="subtle"
          size={36}
          title={name}
          aria-label={name}
          aria-disabled={!turn}
          data-disabled={!turn || undefined}
          onClick={turn}
        >
          <Arrow size={20} />
        </ActionIcon>
      ))}
    </div>
  );
}
