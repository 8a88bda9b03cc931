/*
 * Draws a tree of SMS options with buttons to add, edit and remove. Each node renders its children
 * as further nodes and passes the same callbacks down, so an action at any depth reaches the owner
 * directly. Whether a node is ticked or open is known only to that node, and the tree itself
 * changes no data.
 */
import { Checkbox } from "@mantine/core";
import { IconChevronDown, IconChevronRight, IconPencil, IconPlus, IconTrash } from "@tabler/icons-react";
import { useState } from "react";
import type { SmsNode } from "../../../../contract/notices/events";
import { IconButton } from "../../../parts/icon-button";
import classes from "./events.module.css";

/**
 * A node is reported with its parent for editing, because the form needs both. Removing also
 * passes the tick, which the owner could not learn otherwise.
 */
interface Actions {
  onAdd(parent: SmsNode): void;
  onEdit(node: SmsNode, parent: SmsNode): void;
  onRemove(node: SmsNode, isTicked: boolean): void;
}

/** Ticking a node expands it, and clearing its box collapses it. The root only offers "Add". */
function Node({ node, parent, ...actions }: Actions & { node: SmsNode; parent?: SmsNode }) {
  // Kept apart from isOpen because the arrow opens or closes a node without ticking it. Closing a
  // node unmounts its children, so their ticks are forgotten.
  const [isTicked, setTicked] = useState(false);
  const [isOpen, setOpen] = useState(false);
  // A missing parent marks the root, whose own text is not shown.
  const name = parent ? node.text : "Root";
  // Both setters use the isTicked of the current render, so they get the same new value. A node
  // that was opened by its arrow stays open when ticked.
  const tick = () => {
    setTicked(!isTicked);
    setOpen(!isTicked);
  };
  return (
    <li>
      <div className={classes.node}>
        {node.children.length > 0 && (
          <IconButton
            icon={isOpen ? IconChevronDown : IconChevronRight}
            label="Follow-ups"
            subject={name}
            aria-expanded={isOpen}
            onClick={() => setOpen(!isOpen)}
          />
        )}
        <Checkbox
          id={`CHK${node.id}`}
          className={classes.name}
          label={name}
          checked={isTicked}
          onChange={tick}
        />
        <IconButton icon={IconPlus} label="Add" subject={name} onClick={() => actions.onAdd(node)} />
        {parent && (
          <>
            <IconButton
              icon={IconPencil}
              label="Edit"
              subject={name}
              onClick={() => actions.onEdit(node, parent)}
            />
            <IconButton
              icon={IconTrash}
              label="Remove"
              subject={name}
              onClick={() => actions.onRemove(node, isTicked)}
            />
          </>
        )}
      </div>
      {isOpen && node.children.length > 0 && (
        <ul>
          {node.children.map((child) => (
            <Node key={child.id} node={child} parent={node} {...actions} />
          ))}
        </ul>
      )}
    </li>
  );
}

export const SmsTree = ({ root, ...actions }: Actions & { root: SmsNode }) => (
  <ul id="smsTree" className={classes.tree}>
    <Node node={root} {...actions} />
  </ul>
);
