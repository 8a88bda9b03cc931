import type { MenuEntry } from "../common/navigation/menus";
import { session } from "../common/stores";

/** The menu lists that the landing has stored. */
export const parentMenuList = () => session.read<MenuEntry[]>("ADMINPARENT_MENULIST") ?? [];
export const childMenuList = () => session.read<MenuEntry[]>("ADMINCHILD_MENULIST") ?? [];

/** "true" means that the administrator view is on, whatever the key's name says. */
export const isAdminView = () => session.get("isManagerViewEnabled") === "true";
