/*
 * Draws the rows of the list in view as a table in which a click on a row opens its case and the
 * first cell ticks it. Rows, status and the position of the first row come from `inbox.list`, the
 * ticks from the selection that the caller holds, so the table keeps no state of its own. A Row
 * reports back in two ways: `selection.toggle` with its id, or `onOpen`, which hands the row and
 * its position to `inbox.open`.
 */
import { Checkbox } from "@mantine/core";
import type { MouseEvent } from "react";
import { type LabelKey, text } from "../../../common/texts/labels";
import { EscalationMark, TalkMark } from "../list/inbox-row";
import type { Selection } from "../list/use-selection";
import type { Status, WorklistRow } from "../statuses";
import type { InboxState } from "../use-inbox";
import { EmptyRow } from "./empty-row";
import classes from "./tables.module.css";

/**
 * Label key and default wording, spread into `text` as its arguments. The order must match the
 * cells of Row behind the tick cell. These six and the empty heading over the ticks make the seven
 * columns that EmptyRow spans.
 */
const headings: [LabelKey, string][] = [
  ["inbox_ID", "ID"],
  ["inbox_reporter", "REPORTER"],
  ["inbox_category", "CATEGORY"],
  ["inbox_location", "LOCATION"],
  ["inbox_description", "DESCRIPTION"],
  ["inbox_date", "DATE"],
];

interface RowProps {
  row: WorklistRow;
  status: Status;
  selection: Selection;
  onOpen(): void;
}

function Row({ row, status, selection, onOpen }: RowProps) {
  const id = row.voxtrelId;
  const isChosen = selection.ids.includes(id);
  // The whole tick cell is left out, its label and padding included: `closest` searches upwards
  // from the clicked element. Without this test, ticking a row would open its case as well.
  const open = ({ target }: MouseEvent) => !(target as Element).closest(`.${classes.check}`) && onOpen();
  return (
    // The keyboard opens a row by the button in its second cell, whose click arrives here.
    <tr id={`STUD${id}`} data-chosen={isChosen || undefined} onClick={open}>
      <td className={classes.check}>
        <label id={`innerDivRow${id}`} htmlFor={`chkWorkListId${id}`}>
          <Checkbox
            id={`chkWorkListId${id}`}
            name="chkWorkListId"
            value={id}
            checked={isChosen}
            onChange={() => selection.toggle(id)}
            aria-label={`#${id} ${row.studentFullName}`}
          />
        </label>
      </td>
      <td className={classes.id}>
        <button type="button">{id}</button>
      </td>
      <td className={classes.reporter}>
        {row.studentFullName} <TalkMark row={row} status={status} />
      </td>
      <td className={classes.category}>
        <span>{row.categoryName}</span>
      </td>
      <td className={classes.location}>
        <span>{row.incidentLocationName}</span>
      </td>
      <td id={`STUDCOMM${id}`} className={classes.text}>
        <EscalationMark row={row} />
        {row.studentComment || text("inbox_imagevideo", "IMAGE/PDF")}
      </td>
      <td className={classes.date}>{row.voxtrelOn}</td>
    </tr>
  );
}

/** The concerns of one status. Where the seven columns do not fit, each row becomes a card. */
export function ConcernTable({ inbox, selection }: { inbox: InboxState; selection: Selection }) {
  // `from` counts through the whole list, `i` within the page: where `from` is 11, the third row
  // (i = 2) opens as position 13.
  const { rows, from, query, state } = inbox.list;
  return (
    <div
      className={`${classes.box} ${classes.card}`}
      aria-busy={state === "loading"}
      data-status={query.status}
    >
      <table className={classes.concerns}>
        <thead>
          <tr>
            <td />
            {headings.map((heading) => (
              <th key={heading[0]} scope="col">
                {text(...heading)}
              </th>
            ))}
          </tr>
        </thead>
        <tbody>
          {rows.map((row, i) => (
            <Row
              key={row.voxtrelId}
              row={row}
              status={query.status}
              selection={selection}
              onOpen={() => inbox.open({ row, position: from + i })}
            />
          ))}
          {rows.length === 0 && <EmptyRow columns={7} />}
        </tbody>
      </table>
    </div>
  );
}
