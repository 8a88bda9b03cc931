/*
 * Puts the worklist of the current status on the page and connects it with ticking, bulk moves,
 * refreshing and focus. The query in inbox.list picks the status, and the status picks the element
 * ids and whether rows can be ticked. A desk gets the selection tools and a pager above the rows,
 * while a phone gets a button that loads more and a selection bar below them.
 */
import { isMobileDevice } from "../../../common/phone";
import { text } from "../../../common/texts/labels";
import { BusyButton } from "../../../parts/busy-button";
import { statuses, statusName } from "../statuses";
import type { InboxState } from "../use-inbox";
import { BulkResult } from "./bulk-result";
import { Elsewhere } from "./elsewhere";
import { InboxRow } from "./inbox-row";
import { ListStatus, NoRows, SearchHint, useFreshRows, useRowFocus } from "./list-parts";
import { ListPager } from "./pager";
import { SelectionBar, SelectionTools } from "./selection-tools";
import { useBulkMoves } from "./use-bulk-moves";
import { useSelection } from "./use-selection";
import { hasMore } from "./use-worklist";
import { ALL } from "./worklist";

export function ListView({ inbox }: { inbox: InboxState }) {
  const { list } = inbox;
  const { status, projectId } = list.query;
  const { ids, isSelectable } = statuses[status];
  // One selection serves the rows, the bulk moves and the refresh, which holds back while anything
  // is ticked. It therefore has to exist before the two hooks that take it.
  const selection = useSelection(list);
  const isPhone = isMobileDevice();
  useFreshRows(inbox, selection, isPhone);
  const bulk = useBulkMoves(inbox, selection);
  // The section needs this ref and its tabIndex of -1 because it receives the focus when the row
  // of the last opened case is gone.
  const panel = useRowFocus(inbox, ids.row);
  const tools = { status, selection, onMove: bulk.move };
  // A position counts through the whole list, not the page: with list.from at 21, the third row (i
  // = 2) opens as 23. useBulkMoves computes positions the same way.
  return (
    <section
      ref={panel}
      id={ids.panel}
      role="tabpanel"
      tabIndex={-1}
      aria-label={statusName(status)}
      className="inbox-list"
    >
      <BulkResult bulk={bulk} inbox={inbox} />
      {list.rows.length > 0 && !list.query.search && <Elsewhere inbox={inbox} isAboveRows />}
      <SearchHint search={list.query.search} />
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
            showsProject={projectId === ALL || row.escalatedOn !== ""}
            isChosen={selection.ids.includes(row.voxtrelId)}
            onChoose={() => selection.toggle(row.voxtrelId)}
            onOpen={() => inbox.open({ row, position: list.from + i })}
          />
        ))}
      </ul>
      <ListStatus list={list} />
      {list.rows.length === 0 && <NoRows inbox={inbox} />}
      {isPhone && hasMore(list) && (
        <BusyButton
          id={ids.loadMore}
          variant="light"
          fullWidth
          size="md"
          isBusy={list.state === "loading"}
          onClick={inbox.loadMore}
        >
          {text("load_more_reports", "Load More Reports")}
        </BusyButton>
      )}
      {isPhone && isSelectable && <SelectionBar {...tools} />}
    </section>
  );
}
