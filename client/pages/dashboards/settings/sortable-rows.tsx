/*
 * Lists the rows of one section, lets them be dragged into another order and opens one of them at
 * a time. SortableRows sets up the dragging and remembers which row is open; SortableRow draws a
 * heading with its grip. The new order is not kept here: onSort hands it to the caller, and the
 * list changes when new `rows` come back. Each list has its own DndContext, so a row cannot be
 * dragged into another section.
 */
import {
  closestCenter,
  DndContext,
  KeyboardSensor,
  MouseSensor,
  TouchSensor,
  useSensor,
  useSensors,
} from "@dnd-kit/core";
import {
  arrayMove,
  SortableContext,
  sortableKeyboardCoordinates,
  useSortable,
  verticalListSortingStrategy,
} from "@dnd-kit/sortable";
import { IconChevronDown, IconGripVertical } from "@tabler/icons-react";
import { type ReactNode, useState } from "react";
import type { ConfigurePage } from "../../../../contract/dashboards";
import classes from "./settings.module.css";

interface RowProps {
  id: number;
  heading: string;
  note: string;
  isOpen: boolean;
  onToggle(): void;
  children: ReactNode;
}

/** The whole heading can be dragged; the keyboard moves it by its grip. */
function SortableRow({ id, heading, note, isOpen, onToggle, children }: RowProps) {
  const { setNodeRef, setActivatorNodeRef, attributes, listeners, transform, transition, isDragging } =
    useSortable({ id });
  // Only the vertical part of the movement is used, so a row neither slides sideways nor changes
  // its size.
  const style = { transform: transform ? `translateY(${transform.y}px)` : undefined, transition };
  // The listeners sit on the heading, but the grip is the activator node, and the keyboard sensor
  // starts only from that. Enter or Space on the other button therefore just opens or closes the
  // row.
  return (
    <li ref={setNodeRef} className={classes.row} style={style} data-dragging={isDragging || undefined}>
      <h3 {...listeners}>
        <button ref={setActivatorNodeRef} type="button" aria-label={`Move: ${heading}`} {...attributes}>
          <IconGripVertical size={18} />
        </button>
        <button type="button" aria-expanded={isOpen} onClick={onToggle}>
          {heading}
          <span>{note}</span>
          <IconChevronDown size={18} />
        </button>
      </h3>
      {isOpen && children}
    </li>
  );
}

interface Props {
  rows: ConfigurePage[];
  headingOf(row: ConfigurePage): [heading: string, note: string];
  onSort(rows: ConfigurePage[]): void;
  children(row: ConfigurePage): ReactNode;
}

/** The rows of one section: one form is open at a time, at first the first. */
export function SortableRows({ rows, headingOf, onSort, children }: Props) {
  // Kept by id, not by place, so the same row stays open after a drag. Undefined means that none
  // is open; an empty list starts that way.
  const [open, setOpen] = useState(rows[0]?.id);
  // A mouse must move 6 pixels before a drag begins, so a plain click on the heading still reaches
  // its button.
  const sensors = useSensors(
    useSensor(MouseSensor, { activationConstraint: { distance: 6 } }),
    // A finger that moves at once means to scroll.
    useSensor(TouchSensor, { activationConstraint: { delay: 250, tolerance: 8 } }),
    useSensor(KeyboardSensor, { coordinateGetter: sortableKeyboardCoordinates }),
  );
  const placeOf = (id: string | number) => rows.findIndex((row) => row.id === id);
  // A drop on no target or on the row itself reports nothing, so nothing is renumbered. Otherwise
  // the row takes the place of the one it is over: with A, B, C, D, dragging A onto C gives B, C,
  // A, D.
  return (
    <DndContext
      sensors={sensors}
      collisionDetection={closestCenter}
      onDragEnd={({ active, over }) =>
        over && over.id !== active.id && onSort(arrayMove(rows, placeOf(active.id), placeOf(over.id)))
      }
    >
      <SortableContext items={rows} strategy={verticalListSortingStrategy}>
        <ul className={classes.rows}>
          {rows.map((row) => {
            const [heading, note] = headingOf(row);
            const isOpen = open === row.id;
            // The content is asked for only for the open row, so closed rows cost no form.
            return (
              <SortableRow
                key={row.id}
                id={row.id}
                heading={heading}
                note={note}
                isOpen={isOpen}
                onToggle={() => setOpen(isOpen ? undefined : row.id)}
              >
                {isOpen && children(row)}
              </SortableRow>
            );
          })}
        </ul>
      </SortableContext>
    </DndContext>
  );
}
