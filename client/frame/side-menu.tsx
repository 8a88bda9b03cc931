import { IconPlus } from "@tabler/icons-react";
import { type MouseEvent, useState, useSyncExternalStore } from "react";
import type { MenuEntry } from "../sign-in/landing";
import { setMenuByAdminOrManagerView } from "./admin-view";
import { getLabelFaClass, MenuIcon } from "./icons";
import { activeEntry, onActiveEntry, openEntry, type Visit } from "./menu-visits";
import { childMenuList, isAdminUser, parentMenuList } from "./session";

/** The page that an entry links to; entries without a usable one lead to a stand-in. */
export const pageValidUrl = (pageName: string | null | undefined) =>
  !pageName || pageName === "NULL" || pageName.includes(".do") ? "noPageConfigure" : pageName;

function follow(event: MouseEvent, visit: Visit) {
  // With a key held the browser opens another tab or window: that is its own affair.
  if (event.metaKey || event.ctrlKey || event.shiftKey) return;
  event.preventDefault();
  void openEntry(visit);
}

type Entry = Pick<MenuEntry, "menuId" | "menuName" | "pageName" | "menuLabelKey">;
const markIf = (isActive: boolean) =>
  isActive ? { className: "activeMenu", "aria-current": "page" as const } : {};

function Leaf({ entry, isActive }: { entry: Entry; isActive: boolean }) {
  const page = pageValidUrl(entry.pageName);
  return (
    <li id={`menuHolder${entry.menuId}`}>
      <a
        id={`parentMenuLinkId${entry.menuId}`}
        href={page}
        title={entry.menuName}
        onClick={(event) => follow(event, { id: entry.menuId, name: entry.menuName, page })}
        {...markIf(isActive)}
      >
        <MenuIcon name={getLabelFaClass(entry.menuLabelKey)} />
        <span className="menu-name" data-sidebar-menu-name={entry.menuName}>
          {entry.menuName}
        </span>
      </a>
    </li>
  );
}

function Group({ entry, activeId, activeChild }: { entry: Entry; activeId?: string; activeChild?: string }) {
  const [isOpen, setOpen] = useState(false);
  const children = childMenuList().filter((child) => String(child.parentMenuId) === String(entry.menuId));
  const listId = `childParentIdUL${entry.menuId}`;
  const isActive = activeId === String(entry.menuId);
  return (
    <li id={String(entry.menuId)}>
      <a
        id={`parentMenuLinkId${entry.menuId}`}
        href={`#${listId}`}
        aria-expanded={isOpen}
        aria-controls={listId}
        className={isActive ? "activeMenu" : undefined}
        onClick={(event) => {
          event.preventDefault();
          setOpen(!isOpen);
        }}
      >
        <MenuIcon name={getLabelFaClass(entry.menuLabelKey)} />
        <span className="menu-name">{entry.menuName}</span>
        <IconPlus size={15} className="menu-plus" aria-hidden="true" />
      </a>
      <ul id={listId} hidden={!isOpen}>
        {children.map((child) => {
          const page = pageValidUrl(child.pageName);
          const visit = { id: entry.menuId, name: child.menuName, page, childId: child.menuId };
          return (
            <li key={child.menuId} id={`menuHolder${child.menuId}`}>
              <a
                href={page}
                onClick={(event) => follow(event, visit)}
                {...markIf(isActive && activeChild === String(child.menuId))}
              >
                {child.menuName}
              </a>
            </li>
          );
        })}
      </ul>
    </li>
  );
}

/** The server's menu, or the administrator's two entries. */
export function SideMenu() {
  const [activeId, activeChild] = useSyncExternalStore(onActiveEntry, activeEntry).split("/");
  const entries = setMenuByAdminOrManagerView(parentMenuList()).filter(
    ({ menuLabelKey }) => menuLabelKey !== "menu_reports" || isAdminUser(),
  );
  return (
    <ul id="myid">
      {entries.map((entry) =>
        entry.hasChild === "Y" ? (
          <Group key={entry.menuId} entry={entry} activeId={activeId} activeChild={activeChild} />
        ) : (
          <Leaf key={entry.menuId} entry={entry} isActive={activeId === String(entry.menuId)} />
        ),
      )}
    </ul>
  );
}
