/*
 * Offers the controls for ticked rows in two layouts, one for above the list and one for the foot
 * of a phone's screen. Ticks live in the selection passed in, and the move itself is left to
 * onMove; the status only decides how that move is named and drawn.
 */
import { Button, Checkbox } from "@mantine/core";
import { IconArrowBackUp, IconTrash, IconX } from "@tabler/icons-react";
import { text } from "../../../common/texts/labels";
import { IconButton } from "../../../parts/icon-button";
import type { Status } from "../statuses";
import type { Selection } from "./use-selection";

interface Props {
  status: Status;
  selection: Selection;
  /** Junk for new concerns, back to New for junk. */
  onMove(): void;
}

/**
 * Any status but Junk gets "Mark as Junk". The move in useBulkMoves splits on the same test, so
 * the two must change together.
 */
const moveOf = (status: Status) =>
  status === "Junk"
    ? { id: "btnUndoMultiple", name: text("inbox_undo", "Undo"), Icon: IconArrowBackUp }
    : { id: "lblMarkAsJunk", name: text("inbox_markjunk", "Mark as Junk"), Icon: IconTrash };

/** Moves the ticked rows; absent while there are none. */
export function BulkButton({ status, selection, onMove }: Props) {
  const { id, name, Icon } = moveOf(status);
  if (selection.ids.length === 0) return null;
  return (
    <Button id={id} size="compact-sm" variant="light" leftSection={<Icon size={17} />} onClick={onMove}>
      {`${name} (${selection.ids.length})`}
    </Button>
  );
}

/** On a desk: above the list. */
export function SelectionTools({ status, selection, onMove }: Props) {
  // With some rows ticked but not all, the box shows the in-between state instead of looking
  // empty.
  return (
    <div id="teacherInbox-1-Id" className="selection-tools">
      <Checkbox
        id="divchkAllCheckedId"
        label={text("inbox_selectAll", "Select All")}
        checked={selection.isAll}
        indeterminate={selection.ids.length > 0 && !selection.isAll}
        onChange={selection.toggleAll}
      />
      <BulkButton status={status} selection={selection} onMove={onMove} />
    </div>
  );
}

/** On a phone: at the foot of the screen, in place of the page's footer. */
export function SelectionBar({ status, selection, onMove }: Props) {
  const { name, Icon } = moveOf(status);
  const count = selection.ids.length;
  // The bar stays in the page with nothing ticked, and inert then keeps its buttons out of reach
  // of keyboard and screen readers. At zero the count renders as nothing.
  return (
    <div className="selection-bar" data-open={count > 0 || undefined} inert={count === 0}>
      <span role="status">{count > 0 && count}</span>
      <Button variant="white" leftSection={<Icon size={20} />} onClick={onMove}>
        {name}
      </Button>
      <IconButton
        icon={IconX}
        label={text("default_cancel", "Cancel")}
        color="white"
        onClick={selection.clear}
      />
    </div>
  );
}
