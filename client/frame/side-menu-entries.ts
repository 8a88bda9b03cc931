import type { MenuEntry } from "../common/navigation/menus";
import { isAdminUser } from "../common/signed-in/user";
import { session } from "../common/stores";
import { setMenuByAdminOrManagerView } from "./admin-view";
import { childMenuList, parentMenuList } from "./menu-lists";
import { activeName, activeSelectedLI, isActive, type Visit } from "./menu-visits";

/** The page that an entry links to; entries without a usable one lead to "Under Construction". */
const pageValidUrl = (pageName: string | null | undefined) =>
  !pageName || pageName === "NULL" || pageName.includes(".do") ? "noPageConfigure" : pageName;

/** "inbox", whether it is written so, as a file, or as an address. */
const nameOf = (page: string) => /([^/]*?)(?:\.html)?(?:[?#].*)?$/.exec(page)?.[1] ?? "";
export const currentPage = () => nameOf(location.pathname);

export interface SideMenuEntry {
  labelKey: string;
  visit: Visit;
  /** Set for an entry that only expands a submenu. */
  children?: Visit[];
}

function childrenOf(parentId: MenuEntry["menuId"], all: MenuEntry[]): Visit[] {
  return all
    .filter((child) => String(child.parentMenuId) === String(parentId))
    .map((child) => ({
      id: parentId,
      name: child.menuName,
      page: pageValidUrl(child.pageName),
      childId: child.menuId,
    }));
}

/** The server's menu, or the administrator's two entries. */
export function sideMenu(): SideMenuEntry[] {
  const children = childMenuList();
  return setMenuByAdminOrManagerView(parentMenuList())
    .filter(({ menuLabelKey }) => menuLabelKey !== "menu_reports" || isAdminUser())
    .map(({ menuId, menuName, menuLabelKey, pageName, hasChild }) => ({
      labelKey: menuLabelKey,
      visit: { id: menuId, name: menuName, page: pageValidUrl(pageName) },
      children: hasChild === "Y" ? childrenOf(menuId, children) : undefined,
    }));
}

const visitsLeadingHere = () =>
  sideMenu()
    .flatMap(({ visit, children }) => children ?? [visit])
    .filter(({ page }) => nameOf(page) === currentPage());

/** The active entry may be that of an earlier page, as on the profile, which is in no menu. */
export const isActivePage = () =>
  nameOf(session.get("pageName") ?? "") === currentPage() || visitsLeadingHere().some(isActive);

/** The heading and breadcrumb of a page that has the name of its menu entry. */
export function namedByMenu(otherwise: string) {
  const title = (isActivePage() && activeName()) || otherwise;
  return { title, breadcrumb: ["Orvix", title] };
}

/** Activates this page's menu entry after Back or a direct link. A page that is in no menu changes nothing. */
export function markEntryOfThisPage() {
  const own = isActivePage() ? undefined : visitsLeadingHere()[0];
  const stored = (key: string) => session.get(key) ?? undefined;
  activeSelectedLI(
    own ?? {
      id: stored("menuId"),
      name: stored("menuName"),
      page: stored("pageName"),
      childId: stored("childMenuId"),
    },
  );
}
