/*
 * Shows the list of one status together with its tools for ticking, moving and paging. One
 * selection, made in OlderList, serves the tick box, the menu, the bulk moves and the table, so
 * they agree on what is ticked. Rows and load state come from `inbox.list`, and `isLoaded` decides
 * whether pager and table appear or NoRows stands in for them.
 */
import { Checkbox, Menu } from "@mantine/core";
import { IconChevronDown } from "@tabler/icons-react";
import { text } from "../../../common/texts/labels";
import { IconButton } from "../../../parts/icon-button";
import { BulkResult } from "../list/bulk-result";
import { Elsewhere } from "../list/elsewhere";
import { ListStatus, NoRows, SearchHint, useFreshRows, useRowFocus } from "../list/list-parts";
import { ListPager } from "../list/pager";
import { BulkButton } from "../list/selection-tools";
import { useBulkMoves } from "../list/use-bulk-moves";
import { type Selection, useSelection } from "../list/use-selection";
import { statuses, statusName } from "../statuses";
import type { InboxState } from "../use-inbox";
import { ConcernTable } from "./concern-table";
import classes from "./older.module.css";

/**
 * "All" means the rows in view, not the whole status. Of ten rows, none ticked leaves the box
 * empty, three make it indeterminate and ten check it. A click at three ticks all ten, as
 * `toggleAll` clears only when every row is ticked. The menu sets the ticks directly, without the
 * tracking call that `toggleAll` makes.
 */
function SelectAll({ selection }: { selection: Selection }) {
  const [all, none] = [text("default_all", "All"), text("default_none", "None")];
  return (
    <div className={classes.selectAll}>
      <Checkbox
        id="chkAllCheckedId"
        aria-label={text("inbox_selectAll", "Select All")}
        checked={selection.isAll}
        indeterminate={selection.ids.length > 0 && !selection.isAll}
        onChange={selection.toggleAll}
      />
      <Menu position="bottom-start" shadow="md" width={140} withinPortal={false}>
        <Menu.Target>
          <IconButton icon={IconChevronDown} label={`${all} / ${none}`} />
        </Menu.Target>
        <Menu.Dropdown>
          <div id="allnonediv">
            <Menu.Item id="lblAllComboValue" onClick={selection.selectAll}>
              {all}
            </Menu.Item>
            <Menu.Item id="lblNoneComboValue" onClick={selection.clear}>
              {none}
            </Menu.Item>
          </div>
        </Menu.Dropdown>
      </Menu>
    </div>
  );
}

export function OlderList({ inbox }: { inbox: InboxState }) {
  const { list } = inbox;
  const { status } = list.query;
  const selection = useSelection(list);
  useFreshRows(inbox, selection);
  const bulk = useBulkMoves(inbox, selection);
  // "STUD" has to stay the prefix of the row ids in ConcernTable, where concern 17 is `STUD17`.
  // The ref sits on the section, whose tabIndex of -1 lets code focus it without adding a stop for
  // the Tab key.
  const panel = useRowFocus(inbox, "STUD");
  // Rows already there keep table and pager in place while another page loads. A new query starts
  // without rows, so NoRows stands there until the answer comes. An answer with no rows counts as
  // loaded too: the table then shows its empty row, and Elsewhere is added below.
  const isLoaded = list.rows.length > 0 || list.state === "shown";
  return (
    <section
      ref={panel}
      id="teacherInboxDIVContent"
      tabIndex={-1}
      aria-label={statusName(status)}
      className={classes.list}
    >
      <BulkResult bulk={bulk} inbox={inbox} />
      <SearchHint search={list.query.search} />
      <div className={classes.tools}>
        <div id="teacherInbox-1-Id" className="selection-tools">
          <SelectAll selection={selection} />
          {statuses[status].isSelectable && (
            <BulkButton status={status} selection={selection} onMove={bulk.move} />
          )}
        </div>
        {isLoaded && <ListPager inbox={inbox} repeatsFirstPage />}
      </div>
      {isLoaded ? <ConcernTable inbox={inbox} selection={selection} /> : <NoRows inbox={inbox} />}
      {list.state === "shown" && list.rows.length === 0 && <Elsewhere inbox={inbox} />}
      <ListStatus list={list} />
    </section>
  );
}
