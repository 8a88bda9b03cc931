/*
 * Shows the list of one status with what belongs around it: bulk tools, undo row, pager and a line
 * for screen readers. The rows and their state come from inbox.list, while useSelection holds the
 * ticked rows and useBulkMoves works on them. Larger screens turn pages and have their tools above
 * the rows; a phone loads more below them and has a selection bar instead. Opening a row hands it
 * to the inbox together with its place in the whole list.
 */
import { ActionIcon, Button, Loader, VisuallyHidden } from "@mantine/core";
import { IconX } from "@tabler/icons-react";
import { useEffect, useRef } from "react";
import { text } from "../../common/labels";
import { isMobileDevice } from "../../common/phone";
import { NotLoaded } from "../../parts/not-loaded";
import { InboxRow } from "./inbox-row";
import type { Tell } from "./moves";
import { Pager } from "./pager";
import type { Reopen } from "./reopen";
import { SelectionBar, SelectionTools } from "./selection-tools";
import { statuses, statusName } from "./statuses";
import { useBulkMoves } from "./use-bulk-moves";
import type { InboxState } from "./use-inbox";
import { useSelection } from "./use-selection";
import { hasMore, pageSize, totalOf } from "./use-worklist";
import { any } from "./worklist";

interface Props {
  inbox: InboxState;
  reopen: Reopen;
  tell: Tell;
}

function UndoRow({ count, onUndo, onClose }: { count: number; onUndo(): void; onClose(): void }) {
  return (
    <p className="undo-row" role="status">
      <span>
        {count} {text("inbox_markedAsJunk", "report(s) has been marked as Junk.")}
      </span>
      <Button variant="subtle" size="compact-md" onClick={onUndo}>
        {text("inbox_undo", "Undo")}
      </Button>
      <ActionIcon variant="subtle" size={36} aria-label={text("default_close", "Close")} onClick={onClose}>
        <IconX size={18} />
      </ActionIcon>
    </p>
  );
}

/** In place of the rows while there are none. */
function NoRows({ inbox }: { inbox: InboxState }) {
  // Only "shown" without rows means that nothing was found. Whatever is neither that nor "loading"
  // counts as failed, and a retry starts again from the first row.
  const { state } = inbox.list;
  if (state === "loading")
    return <Loader className="inbox-loader" aria-label={text("frame_wait", "Please wait")} />;
  if (state === "shown")
    return <p className="inbox-empty">{text("default_norecordsfount", "No Records Found")}</p>;
  return <NotLoaded onRetry={() => inbox.turnTo(1)} />;
}

function ListPager({ inbox }: { inbox: InboxState }) {
  const { list } = inbox;
  const total = totalOf(list);
  // The aim goes before the rows in view, so a second click while a page is still on its way
  // counts on from the page asked for.
  const from = list.aim ?? list.from;
  const next = from + pageSize;
  // Positions count from 1. With a pageSize of 20 and 45 in total, from 41 shows "41-45", leads
  // back to 21 and has no next page, as 61 is past the end. From 11, back would be -9 and becomes
  // 1.
  return (
    <Pager
      id="GridPaginationDiv"
      onPrevious={from > 1 ? () => inbox.turnTo(Math.max(1, from - pageSize)) : undefined}
      onNext={next <= total ? () => inbox.turnTo(next) : undefined}
    >
      <span id="startPage">{from}</span>-<span id="endPage">{Math.min(next - 1, total)}</span>{" "}
      {text("inbox_paginationof", "of")} <span id="totalInboxCount">{total}</span>
    </Pager>
  );
}

/** Whoever comes back from a case goes on where the list was left. */
function useReturn(inbox: InboxState, rowPrefix: string) {
  const panel = useRef<HTMLElement>(null);
  // biome-ignore lint/correctness/useExhaustiveDependencies: the row may come with the answer, or be gone with it.
  useEffect(() => {
    // Focus is moved only when it is lost (on the body) or on the panel itself. Someone already
    // typing in a search field keeps it.
    if (![document.body, panel.current].includes(document.activeElement as HTMLElement)) return;
    // While the rows are still loading this finds nothing and the panel takes the focus. When the
    // state changes again the panel still has it, so the row can take over.
    const row = document.getElementById(`${rowPrefix}${inbox.lastOpened}`);
    const target = row?.querySelector<HTMLElement>(".inbox-open") ?? panel.current;
    // Without a row the page must not jump to the top of the panel; with one, the browser may
    // scroll it into view.
    target?.focus({ preventScroll: !row });
  }, [inbox.list.state]);
  return panel;
}

export function ListView({ inbox, reopen, tell }: Props) {
  const { list } = inbox;
  const { status, projectId } = list.question;
  const { ids, isSelectable } = statuses[status];
  const selection = useSelection(list);
  const bulk = useBulkMoves(inbox, selection, reopen, tell);
  const panel = useReturn(inbox, ids.row);
  const isPhone = isMobileDevice();
  // The tools above the rows and the phone's bar get the same selection and move, so they cannot
  // differ.
  const tools = { status, selection, onMove: bulk.move };
  // The panel's tabIndex of -1 lets useReturn focus it by script without making it a tab stop. A
  // row's position is list.from + i: with from 21, the third row is 23.
  return (
    <section
      ref={panel}
      id={ids.panel}
      role="tabpanel"
      tabIndex={-1}
      aria-label={statusName(status)}
      className="inbox-list"
    >
      {bulk.junked.length > 0 && (
        <UndoRow count={bulk.junked.length} onUndo={bulk.undo} onClose={bulk.forget} />
      )}
      <div className="list-bar">
        {isSelectable && !isPhone && list.rows.length > 0 && <SelectionTools {...tools} />}
        {list.rows.length > 0 && !isPhone && <ListPager inbox={inbox} />}
      </div>
      <ul id={ids.list} aria-busy={list.state === "loading"}>
        {list.rows.map((row, i) => (
          <InboxRow
            key={row.voxtrelId}
            row={row}
            status={status}
            showsProject={projectId === any}
            isChosen={selection.ids.includes(row.voxtrelId)}
            onChoose={() => selection.toggle(row.voxtrelId)}
            onOpen={() => inbox.open({ row, position: list.from + i })}
          />
        ))}
      </ul>
      <VisuallyHidden role="status">
        {list.state === "shown" && `${statusName(status)}: ${totalOf(list)}`}
      </VisuallyHidden>
      {list.rows.length === 0 && <NoRows inbox={inbox} />}
      {isPhone && hasMore(list) && (
        <Button
          id={ids.loadMore}
          variant="light"
          fullWidth
          size="md"
          loading={list.state === "loading"}
          onClick={inbox.loadMore}
        >
          {text("load_more_reports", "Load More Reports")}
        </Button>
      )}
      {isPhone && isSelectable && <SelectionBar {...tools} />}
    </section>
  );
}
