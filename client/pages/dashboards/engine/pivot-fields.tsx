/*
 * Shows three drop zones whose fields are buttons that can be dragged or pressed from one zone to
 * another. The placement belongs to the caller: a drop and a press both end in the same move,
 * which builds the three lists anew and hands them to `onChange`, so a field changes its zone only
 * once the new placement is passed back. The only state kept here is the name that was moved last.
 */
import {
  DndContext,
  type DragEndEvent,
  PointerSensor,
  pointerWithin,
  useDraggable,
  useDroppable,
  useSensor,
  useSensors,
} from "@dnd-kit/core";
import { IconGripVertical } from "@tabler/icons-react";
import { useState } from "react";
import { text } from "../../../common/texts/labels";
import classes from "./pivot.module.css";

/**
 * A press moves a field on in this order, and from the last zone back to the first: (2 + 1) % 3 is
 * 0.
 */
const zones = ["unused", "rows", "columns"] as const;
type Zone = (typeof zones)[number];
export type Placement = Record<Zone, string[]>;

const zoneNames = (): Record<Zone, string> => ({
  unused: text("pivot_fields", "Fields"),
  rows: text("pivot_rows", "Rows"),
  columns: text("pivot_columns", "Columns"),
});

interface FieldProps {
  name: string;
  hasFocus: boolean;
  onPress(): void;
}

function Field({ name, hasFocus, onPress }: FieldProps) {
  // The name is the drag id, so it must be unique across all zones.
  const { setNodeRef, listeners, transform } = useDraggable({ id: name });
  return (
    <button
      ref={setNodeRef}
      type="button"
      className={classes.field}
      // biome-ignore lint/a11y/noAutofocus: a field that was moved by a key is a new element, and keeps the focus.
      autoFocus={hasFocus}
      title={text("pivot_move", "Drag it, or press it to move it on")}
      style={transform ? { translate: `${transform.x}px ${transform.y}px`, zIndex: 1 } : undefined}
      onClick={onPress}
      {...listeners}
    >
      <IconGripVertical size={14} />
      {name}
    </button>
  );
}

function DropZone({ zone, children }: { zone: Zone; children: React.ReactNode }) {
  const { setNodeRef, isOver } = useDroppable({ id: zone });
  return (
    <fieldset ref={setNodeRef} className={classes.zone} data-over={isOver || undefined}>
      <legend>{zoneNames()[zone]}</legend>
      {children}
    </fieldset>
  );
}

/** The fields of a pivot table. Each is dragged to its place; a tap or a key moves it to the next. */
export function PivotFields({
  placement,
  onChange,
}: {
  placement: Placement;
  onChange(next: Placement): void;
}) {
  // Under 5 pixels of movement it remains a click, so one button can serve both press and drag.
  const sensors = useSensors(useSensor(PointerSensor, { activationConstraint: { distance: 5 } }));
  const [moved, setMoved] = useState<string>();
  const move = (name: string, to: Zone) => {
    // The name is taken out everywhere before it is appended, so it is never listed twice. Dropped
    // on its own zone it goes last: A in [A, B] gives [B, A].
    const fieldsOf = (zone: Zone) => [
      ...placement[zone].filter((one) => one !== name),
      ...(zone === to ? [name] : []),
    ];
    setMoved(name);
    onChange({ unused: fieldsOf("unused"), rows: fieldsOf("rows"), columns: fieldsOf("columns") });
  };
  // Released outside every zone, `over` is null and the placement stays.
  const drop = ({ active, over }: DragEndEvent) => over && move(String(active.id), over.id as Zone);
  return (
    <DndContext sensors={sensors} collisionDetection={pointerWithin} onDragEnd={drop}>
      <div className={classes.zones}>
        {zones.map((zone, i) => (
          <DropZone key={zone} zone={zone}>
            {placement[zone].map((name) => (
              <Field
                key={name}
                name={name}
                hasFocus={name === moved}
                onPress={() => move(name, zones[(i + 1) % zones.length] as Zone)}
              />
            ))}
          </DropZone>
        ))}
      </div>
    </DndContext>
  );
}
