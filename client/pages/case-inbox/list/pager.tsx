import { IconChevronLeft, IconChevronRight } from "@tabler/icons-react";
import type { ReactNode } from "react";
import { text } from "../../../common/texts/labels";
import { IconButton } from "../../../parts/icon-button";
import type { InboxState } from "../use-inbox";
import { hasMore, pageSizeOf, shownCount, totalOf } from "./use-worklist";

interface Props {
  id: string;
  /** What the arrows turn: it names their elements. */
  unit: "Set" | "Record";
  children: ReactNode;
  /** Each is missing where there is nothing to turn to. */
  onPrevious?(): void;
  onNext?(): void;
}

/** Where one is, with a way back and forth: through the pages of a list, and from case to case. */
export function Pager({ id, unit, children, onPrevious, onNext }: Props) {
  const arrows = [
    { way: "Previous", label: text("default_previous", "Previous"), turn: onPrevious, icon: IconChevronLeft },
    { way: "Next", label: text("default_next", "Next"), turn: onNext, icon: IconChevronRight },
  ];
  return (
    <div id={id} className="pager">
      <span className="pager-range">{children}</span>
      {arrows.map(({ way, turn, ...arrow }) => (
        // Not `disabled`: the button would lose the focus on the last page.
        <IconButton key={way} id={`lbl${way}${unit}`} {...arrow} aria-disabled={!turn} onClick={turn} />
      ))}
    </div>
  );
}

/** With `repeatsFirstPage`, Previous on the first page loads it again. */
export function ListPager({ inbox, repeatsFirstPage }: { inbox: InboxState; repeatsFirstPage?: boolean }) {
  const { list } = inbox;
  const [total, size] = [totalOf(list), pageSizeOf(list.query)];
  const from = list.target ?? list.from;
  const next = from + size;
  // A search keeps its rows when some of them have left it, and then counts fewer than it shows.
  const isLast = next > total && (list.target !== undefined || !hasMore(list));
  return (
    <Pager
      id="GridPaginationDiv"
      unit="Set"
      onPrevious={from > 1 || repeatsFirstPage ? () => inbox.turnTo(Math.max(1, from - size)) : undefined}
      onNext={isLast ? undefined : () => inbox.turnTo(next)}
    >
      <span id="startPage">{from}</span>-<span id="endPage">{Math.min(next - 1, total)}</span>{" "}
      <span id="lblNumberOfWord">{text("inbox_paginationof", "of")}</span>{" "}
      <span id="totalInboxCount">{shownCount(list, list.query.status) ?? 0}</span>
    </Pager>
  );
}
