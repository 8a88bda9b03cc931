/*
 * Draws the side menu from the entries that sideMenu returns, as plain links or as groups that
 * expand. A click on a link goes through openEntry instead of a normal page load, and the menu
 * draws itself again when the active entry changes. Groups also work with the side panel's state,
 * which lives outside React.
 */
import { IconPlus } from "@tabler/icons-react";
import { type MouseEvent, useState, useSyncExternalStore } from "react";
import { getLabelFaClass, MenuIcon } from "./icons";
import { activeEntry, isActive, onActiveEntry, openEntry, type Visit } from "./menu-visits";
import { currentPage, type SideMenuEntry, sideMenu } from "./side-menu-entries";
import { isPanelOpen, showSidePanel } from "./side-panel";

function follow(event: MouseEvent, visit: Visit) {
  // Leave clicks with a modifier key to the browser.
  if (event.metaKey || event.ctrlKey || event.shiftKey) return;
  // Without this the browser would follow the href as well as openEntry.
  event.preventDefault();
  void openEntry(visit);
}

const profilePages = ["account-page", "edit-account-page", "change-password"];
/** The profile is opened from the user menu: the entry of the page before it stays active, but unmarked. */
const isMarked = (visit: Visit) => isActive(visit) && !profilePages.includes(currentPage());

/** The props of a menu link, including its active state. */
export const linkTo = (visit: Visit) => ({
  href: visit.page,
  // The href remains a real page, so a click with a modifier key can still open it in a new tab.
  onClick: (event: MouseEvent) => follow(event, visit),
  ...(isMarked(visit) && { className: "activeMenu", "aria-current": "page" as const }),
});

function Leaf({ labelKey, visit }: SideMenuEntry) {
  return (
    <li id={`menuHolder${visit.id}`}>
      <a id={`parentMenuLinkId${visit.id}`} title={visit.name} {...linkTo(visit)}>
        <MenuIcon name={getLabelFaClass(labelKey)} />
        <span className="menu-name" data-sidebar-menu-name={visit.name}>
          {visit.name}
        </span>
      </a>
    </li>
  );
}

function Group({ labelKey, visit, children }: SideMenuEntry) {
  // Each group keeps its own state, so opening one does not close another.
  const [isOpen, setOpen] = useState(false);
  const listId = `childParentIdUL${visit.id}`;
  return (
    <li id={String(visit.id)}>
      <a
        id={`parentMenuLinkId${visit.id}`}
        href={`#${listId}`}
        title={visit.name}
        aria-expanded={isOpen}
        aria-controls={listId}
        className={isMarked(visit) ? "activeMenu" : undefined}
        onClick={(event) => {
          // The href points to the list's id; this keeps the click from jumping there and changing
          // the address.
          event.preventDefault();
          // A folded panel has no room for the list: it opens first.
          setOpen(!isOpen || !isPanelOpen());
          // Must stay after setOpen, whose argument reads the panel's state. With an open group in
          // a folded panel it gives !true || !false, so the list stays open; had the panel been
          // opened first, it would give false and close the list.
          showSidePanel();
        }}
      >
        <MenuIcon name={getLabelFaClass(labelKey)} />
        <span className="menu-name">{visit.name}</span>
        <IconPlus size={15} className="menu-plus" aria-hidden="true" />
      </a>
      <ul id={listId} hidden={!isOpen}>
        {isOpen &&
          children?.map((child) => (
            <li key={child.childId} id={`menuHolder${child.childId}`}>
              <a {...linkTo(child)}>{child.name}</a>
            </li>
          ))}
      </ul>
    </li>
  );
}

export function SideMenu() {
  // The value is not used. The subscription is there to render again, so that the links work out
  // anew which of them is marked.
  useSyncExternalStore(onActiveEntry, activeEntry);
  return (
    <ul id="myid">
      {sideMenu().map((entry) => {
        // An empty array counts as true, so an entry with hasChild "Y" but no matching children is
        // still a group, with an empty list.
        const Entry = entry.children ? Group : Leaf;
        return <Entry key={entry.visit.id} {...entry} />;
      })}
    </ul>
  );
}
