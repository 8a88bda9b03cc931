import type { MenuEntry } from "../common/navigation/menus";
import { isAdminUser, signedInUser } from "../common/signed-in/user";
import { session } from "../common/stores";

/** The menu lists that the landing has stored. */
export const parentMenuList = () => session.read<MenuEntry[]>("ADMINPARENT_MENULIST") ?? [];
export const childMenuList = () => session.read<MenuEntry[]>("ADMINCHILD_MENULIST") ?? [];

/** A manager who is not an administrator as well. */
const isManager = () => isManagerLoggedIn() && !isAdminUser();
export const isAdminOrManager = () => isAdminUser() || isManager();
export const isManagerLoggedIn = () => signedInUser()?.userTypeCode === "HM";

/** "true" means that the administrator view is on, whatever the key's name says. */
export const isAdminView = () => session.get("isManagerViewEnabled") === "true";
