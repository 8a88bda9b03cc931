import { ActionIcon, Button, VisuallyHidden } from "@mantine/core";
import { IconX } from "@tabler/icons-react";
import { useEffect, useRef } from "react";
import { text } from "../../common/labels";
import { getMessageNetwokErrorCommon } from "../../common/network";
import { NotLoaded } from "../../parts/not-loaded";
import { EmptyState, Spinner } from "../../parts/note";
import { statusName } from "./statuses";
import type { BulkMoves } from "./use-bulk-moves";
import type { InboxState } from "./use-inbox";
import { type List, totalOf } from "./use-worklist";

export function UndoRow({ bulk }: { bulk: BulkMoves }) {
  if (bulk.junked.length === 0) return null;
  return (
    <p id="undoJunkMessageWarning" className="undo-row" role="status">
      <span>
        <span id="totalJunkMessageCount">{bulk.junked.length}</span>{" "}
        {text("inbox_markedAsJunk", "report(s) has been marked as Junk.")}
      </span>
      <Button variant="subtle" size="compact-md" onClick={bulk.undo}>
        {text("inbox_undo", "Undo")}
      </Button>
      <ActionIcon
        variant="subtle"
        size={36}
        aria-label={text("default_close", "Close")}
        onClick={({ currentTarget }) => {
          // The button goes with its row.
          currentTarget.closest("section")?.focus();
          bulk.forget();
        }}
      >
        <IconX size={18} />
      </ActionIcon>
    </p>
  );
}

/** In place of the rows while there are none. */
export function NoRows({ inbox }: { inbox: InboxState }) {
  const { state } = inbox.list;
  if (state === "loading") return <Spinner />;
  if (state === "shown") return <EmptyState />;
  return (
    <NotLoaded
      message={inbox.list.refusal ?? getMessageNetwokErrorCommon()}
      onRetry={() => inbox.turnTo(1)}
    />
  );
}

/** Returns to where the list was left, and the focus to the row of the case that was open. */
export function useRowFocus(inbox: InboxState, rowPrefix: string) {
  const panel = useRef<HTMLElement>(null);
  useEffect(() => {
    if (inbox.scrolled.current > 0) scrollTo(0, inbox.scrolled.current);
  }, [inbox.scrolled]);
  // biome-ignore lint/correctness/useExhaustiveDependencies: the row may come with the answer, or be gone with it.
  useEffect(() => {
    // On arrival nothing has lost the focus yet: it starts before the search and the tabs.
    if (!navigator.userActivation.hasBeenActive) return;
    if (![document.body, panel.current].includes(document.activeElement as HTMLElement)) return;
    const row = document.getElementById(`${rowPrefix}${inbox.lastOpened}`);
    const target = row?.querySelector<HTMLElement>("button") ?? panel.current;
    target?.focus({ preventScroll: !row });
  }, [inbox.list.state]);
  return panel;
}

/** Tells screen readers that a list has arrived. */
export const ListStatus = ({ list }: { list: List }) => (
  <VisuallyHidden role="status">
    {list.state === "shown" && `${statusName(list.query.status)}: ${totalOf(list)}`}
  </VisuallyHidden>
);
