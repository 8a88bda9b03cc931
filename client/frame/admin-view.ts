/*
 * Builds the fixed menu entries of the administrator view and switches between that view and the
 * manager view. The view in force is read through isAdminView, and the switch writes its flag to
 * the session before it leaves for the other view's first screen.
 */
import type { MenuEntry } from "../common/navigation/menus";
import { leaveFor } from "../common/screen/busy";
import { local, session } from "../common/stores";
import { type LabelKey, text } from "../common/texts/labels";
import { isAdminView, parentMenuList } from "./menu-lists";
import { activeSelectedLI, saveSessionLog } from "./menu-visits";

/** The user menu and the administrator's entries have their own Dutch and Spanish; other languages take the label. */
export function setMenuLabel(key: LabelKey, english: string, dutch: string, spanish: string): string {
  const language = local.get("selectedLanguageId");
  return language === "11" ? dutch : language === "24" ? spanish : text(key, english);
}

type FixedEntry = Pick<MenuEntry, "menuId" | "menuLabelKey" | "menuName" | "pageName" | "hasChild">;

/**
 * A function and not a constant, so the name follows the language chosen at the time of the call.
 */
const getAdministrationMenu = (): FixedEntry => ({
  menuId: 3,
  menuLabelKey: "Administration",
  menuName: setMenuLabel("administration_title", "Administration", "Beheer", "Administración"),
  pageName: "administration",
  hasChild: "N",
});

const getUserListMenu = (): FixedEntry => ({
  menuId: 1,
  menuLabelKey: "user_list",
  menuName: setMenuLabel(
    "default_userlist",
    "User Setup",
    "Gebruikersinstellingen",
    "Configuración de usuario",
  ),
  pageName: "poi",
  hasChild: "N",
});

export const setMenuByAdminOrManagerView = (parents: MenuEntry[]): FixedEntry[] =>
  isAdminView() ? [getAdministrationMenu(), getUserListMenu()] : parents;

/** Switches between the administrator view and the manager view, each with its first screen. */
export async function processAdminMenu() {
  // The visit is logged first: if that fails, the flag is untouched and the view stays. Without
  // any parent menu there is nothing to log, and the switch goes ahead.
  if (isAdminView()) {
    const [first] = parentMenuList();
    if (first && !(await saveSessionLog({ id: first.menuId, name: first.menuName, page: first.pageName })))
      return;
    // The flag becomes "false" on the way to the manager view and "true" on the way to User Setup,
    // so go by this use, not by its name.
    session.set("isManagerViewEnabled", "false");
    return leaveFor("thrumwell");
  }
  const { menuId, menuName, pageName } = getUserListMenu();
  activeSelectedLI({ id: menuId, name: menuName, page: pageName });
  session.set("isManagerViewEnabled", "true");
  leaveFor(pageName);
}
