/*
 * Shows the menus as a tree of checkboxes with two levels, and converts between ticked ids and the
 * comma-separated lists of requests. The tree keeps no ticks of its own: each click computes a
 * complete new list and hands it to onChange, and the boxes move only once the parent passes that
 * list back. Only the expanded state of a folder lives here.
 */
import { Checkbox } from "@mantine/core";
import { IconChevronDown, IconChevronRight } from "@tabler/icons-react";
import { useState } from "react";
import type { OfferedMenu } from "../../../contract/people/roles";
import { IconButton } from "../../parts/icon-button";
import classes from "./people.module.css";

/**
 * Empty parts are dropped before the conversion, since Number("") would yield the id 0. "3,,7"
 * gives [3, 7]; undefined and "" give [].
 */
export const idsOfList = (menuList = "") => menuList.split(",").filter(Boolean).map(Number);

/** Two levels: each top menu, followed by its children. */
const branchesOf = (menus: OfferedMenu[]) =>
  menus
    .filter(({ parentMenuId }) => parentMenuId === 0)
    .map((top) => ({ top, children: menus.filter(({ parentMenuId }) => parentMenuId === top.menuId) }));

/** The ticked ids in the order of the tree, as requests carry them. */
export const assignedMenus = (menus: OfferedMenu[], ticked: number[]) =>
  branchesOf(menus)
    .flatMap(({ top, children }) => [top, ...children].map(({ menuId }) => menuId))
    .filter((id) => ticked.includes(id))
    .join();

interface Props {
  ticked: number[];
  /**
   * Read only when a branch mounts; a later change does not open or close it.
   */
  startsExpanded?: boolean;
  /**
   * Receives the whole new list, not just the id that changed.
   */
  onChange(ticked: number[]): void;
}

/** A folder is ticked while anything in it is, and its box ticks or unticks everything in it. */
function Branch({
  top,
  inside,
  ticked,
  startsExpanded,
  onChange,
}: Props & { top: OfferedMenu; inside: OfferedMenu[] }) {
  const [isExpanded, setExpanded] = useState(Boolean(startsExpanded));
  const ids = inside.map(({ menuId }) => menuId);
  // Ticked children in the order of the menus, which may differ from their order in ticked.
  const held = ids.filter((id) => ticked.includes(id));
  const isTicked = ticked.includes(top.menuId);
  // Ticks outside this branch, passed on untouched. Without them, a click here would clear all
  // other folders.
  const others = ticked.filter((id) => id !== top.menuId && !ids.includes(id));
  // The folder's own id normally follows its children: with only child 4 ticked, unticking it
  // leaves no children and drops the folder too. The folder's box passes holdsTop itself, because
  // a menu without children would otherwise have an empty list and could never be ticked.
  const hold = (children: number[], holdsTop = children.length > 0) =>
    onChange([...others, ...(holdsTop ? [top.menuId] : []), ...children]);
  return (
    <li>
      <div className={classes.node}>
        {ids.length > 0 ? (
          <IconButton
            icon={isExpanded ? IconChevronDown : IconChevronRight}
            label={isExpanded ? "Collapse" : "Expand"}
            subject={top.menuName}
            aria-expanded={isExpanded}
            onClick={() => setExpanded(!isExpanded)}
          />
        ) : (
          <span />
        )}
        <Checkbox
          label={top.menuName}
          checked={isTicked}
          indeterminate={isTicked && held.length < ids.length}
          onChange={() => hold(isTicked ? [] : ids, !isTicked)}
        />
      </div>
      {isExpanded && ids.length > 0 && (
        <ul>
          {inside.map(({ menuId, menuName }) => (
            <li key={menuId} className={classes.node}>
              <span />
              <Checkbox
                label={menuName}
                checked={held.includes(menuId)}
                onChange={() =>
                  hold(held.includes(menuId) ? held.filter((id) => id !== menuId) : [...held, menuId])
                }
              />
            </li>
          ))}
        </ul>
      )}
    </li>
  );
}

/**
 * Yields false for an empty list, which React renders as nothing.
 */
export const MenuTree = ({ menus, ...props }: Props & { menus: OfferedMenu[] }) =>
  menus.length > 0 && (
    <ul className={classes.tree} aria-label="Menus">
      {branchesOf(menus).map(({ top, children }) => (
        <Branch key={top.menuId} top={top} inside={children} {...props} />
      ))}
    </ul>
  );
