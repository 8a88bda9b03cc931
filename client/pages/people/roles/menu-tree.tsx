/*
 * Draws a module's menus as a tree of checkboxes in two levels and turns the ticks into the text
 * that requests carry. The ticks belong to the caller: a box reports the complete new list of ids
 * through onChange, and just the expanding is kept here. Where the roles of the holders are known,
 * menus that would not work for them are disabled, shown unticked and left out of the request.
 */
import { Checkbox, type CheckboxProps } from "@mantine/core";
import { IconChevronDown, IconChevronRight } from "@tabler/icons-react";
import { useState } from "react";
import type { LeastRole } from "../../../../contract/pages";
import type { OfferedMenu } from "../../../../contract/people/roles";
import { IconButton } from "../../../parts/icon-button";
import classes from "../people.module.css";

/**
 * Reads a list such as "3,5" as the numbers 3 and 5. Empty parts must go before the conversion,
 * since Number("") is 0 and would add a menu id that nobody ticked.
 */
export const idsOfList = (menuList = "") => menuList.split(",").filter(Boolean).map(Number);

/**
 * The hint for a menu by the least role it needs. A menu for whoever is signed in has none, so it
 * is never marked.
 */
const onlyFor = {
  signedIn: undefined,
  employee: "Employees only, no stakeholders",
  responder: "Team leads and managers only",
  manager: "Managers only",
  admin: "Administrators only",
};

/** The menus, and the roles of those who will hold them: missing where anybody may be meant. */
export interface Offer {
  menus: OfferedMenu[];
  /**
   * Missing and empty differ: without a list each menu counts as working, with an empty one none
   * does.
   */
  holderRoles?: LeastRole[];
}
/**
 * The fallback applies to a missing list alone; a false from `includes` has to stay false. As
 * assignedMenus filters by this before it builds the branches, a child is also left out when its
 * top menu does not work.
 */
const worksFor = (holderRoles: LeastRole[] | undefined, { leastRole }: OfferedMenu) =>
  holderRoles?.includes(leastRole) ?? true;

/** Two levels: each top menu, followed by its children. */
const branchesOf = (menus: OfferedMenu[]) =>
  menus
    .filter(({ parentMenuId }) => parentMenuId === 0)
    .map((top) => ({ top, children: menus.filter(({ parentMenuId }) => parentMenuId === top.menuId) }));

/** The ticked ids in the order of the tree, as requests carry them. Those that would not work do not count. */
export const assignedMenus = ({ menus, holderRoles }: Offer, ticked: number[]) =>
  branchesOf(menus.filter((menu) => worksFor(holderRoles, menu)))
    .flatMap(({ top, children }) => [top, ...children].map(({ menuId }) => menuId))
    .filter((id) => ticked.includes(id))
    .join();

interface Props {
  holderRoles?: LeastRole[];
  ticked: number[];
  startsExpanded?: boolean;
  onChange(ticked: number[]): void;
}

type MenuBoxProps = Pick<Props, "holderRoles"> & { menu: OfferedMenu } & Omit<CheckboxProps, "label">;

/** Says whom a menu is for, where it would not work for everybody who may get it. */
function MenuBox({ menu, holderRoles, checked, ...props }: MenuBoxProps) {
  const works = worksFor(holderRoles, menu);
  // The hint shows where the holders are unknown, as a warning, or where the menu does not work
  // for them, as the reason for the disabled box.
  const isMarked = !(holderRoles && works) && onlyFor[menu.leastRole];
  const label = (
    <>
      {menu.menuName}
      {isMarked && <span className={classes.onlyFor}>{onlyFor[menu.leastRole]}</span>}
    </>
  );
  // The computed properties come after the spread ones, so a caller cannot enable or tick a menu
  // that does not work.
  return <Checkbox {...props} label={label} checked={works && checked} disabled={!works} />;
}

/** A folder is ticked while anything in it is. Its box ticks everything in it, or unticks it where all is ticked. */
function Branch({
  top,
  inside,
  holderRoles,
  ticked,
  startsExpanded,
  onChange,
}: Props & { top: OfferedMenu; inside: OfferedMenu[] }) {
  const [isExpanded, setExpanded] = useState(Boolean(startsExpanded));
  // The children that can be ticked at all; the folder's box acts on these alone.
  const ids = inside.filter((menu) => worksFor(holderRoles, menu)).map(({ menuId }) => menuId);
  const held = ids.filter((id) => ticked.includes(id));
  // A ticked folder with 3 children of which 2 work, neither held, shows as unticked: nothing is
  // held, and 2 is not 3. A top menu without children passes, as 0 equals 0, and depends on its
  // own tick alone.
  const isTicked = ticked.includes(top.menuId) && (held.length > 0 || ids.length === inside.length);
  // With 2 of 3 working children held, the folder is ticked but not whole, so its box is
  // indeterminate and a click ticks the rest. A click on a whole one clears it.
  const isWhole = isTicked && held.length === ids.length;
  // Includes ticked children that do not work: their ids stay in the list unseen, and
  // assignedMenus leaves them out.
  const others = ticked.filter((id) => id !== top.menuId && !ids.includes(id));
  // Replaces this branch in the list and keeps the others. With top 10, child 11 held and 20
  // elsewhere, ticking 12 gives 20, 10, 11, 12; unticking the last child drops 10 as well. The
  // folder's own box passes holdsTop itself, because a top menu without children could otherwise
  // never be ticked.
  const hold = (children: number[], holdsTop = children.length > 0) =>
    onChange([...others, ...(holdsTop ? [top.menuId] : []), ...children]);
  return (
    <li>
      <div className={classes.node}>
        {inside.length > 0 ? (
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
        <MenuBox
          menu={top}
          holderRoles={holderRoles}
          checked={isTicked}
          indeterminate={isTicked && !isWhole}
          onChange={() => hold(isWhole ? [] : ids, !isWhole)}
        />
      </div>
      {isExpanded && inside.length > 0 && (
        <ul>
          {inside.map((menu) => (
            <li key={menu.menuId} className={classes.node}>
              <span />
              <MenuBox
                menu={menu}
                holderRoles={holderRoles}
                checked={held.includes(menu.menuId)}
                onChange={() =>
                  hold(
                    held.includes(menu.menuId)
                      ? held.filter((id) => id !== menu.menuId)
                      : [...held, menu.menuId],
                  )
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
 * Without menus nothing is drawn, not even an empty list.
 */
export const MenuTree = ({ menus, ...props }: Props & Offer) =>
  menus.length > 0 && (
    <ul className={classes.tree} aria-label="Menus">
      {branchesOf(menus).map(({ top, children }) => (
        <Branch key={top.menuId} top={top} inside={children} {...props} />
      ))}
    </ul>
  );
