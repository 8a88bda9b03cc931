/*
 * Holds the entries of the person's own menu and selects those that apply at the moment.
 * fixedMenuList asks each entry's condition, then works out its label; since both happen per call,
 * a changed view or sign-in shows the next time the list is built. Dialogs and the tour are
 * imported only when their entry is chosen. Some entries form pairs whose conditions exclude each
 * other, so one of the two takes the place.
 */
import { deployment } from "../common/deployment";
import { hasSeveralCompanies } from "../common/signed-in/company";
import { logout } from "../common/signed-in/sign-out";
import { isAdminUser, isManagerLoggedIn } from "../common/signed-in/user";
import { local, session } from "../common/stores";
import { type LabelKey, text } from "../common/texts/labels";
import { processAdminMenu, setMenuLabel } from "./admin-view";
import { isAdminView } from "./menu-lists";
import { openDialog } from "./open-dialog";

interface UserMenuEntry {
  /** Becomes the id of the entry's link. */
  key: string;
  favIcon: string;
  labels: [LabelKey, english: string, dutch: string, spanish: string];
  /** An entry without a page works by its action alone. */
  pageUrl?: string;
  /**
   * A function, so that the text is looked up when the menu is drawn and not when this module
   * loads.
   */
  title?: () => string;
  favIconTitle?: () => string;
  /**
   * Where it is set, the menu cancels the link's own navigation and runs this instead, even if
   * there is a pageUrl.
   */
  onClick?: () => void;
  /** Who sees it; everybody by default. */
  isFor?: () => boolean;
}

const portalLink = () => session.read<string>("hcmBackUrl");
/**
 * Either sign is enough: a return address in the session or the stored flag "true". It decides
 * between the two "logout" entries.
 */
const cameFromPortal = () => Boolean(portalLink()) || local.get("isHcmLogin") === "true";
/** Manager entries are hidden in the administrator view. */
const isInManagerView = () => isManagerLoggedIn() && !isAdminView();

export const sendFeedback = () => openDialog(() => import("./feedback"));
const informationIcon = () => openDialog(() => import("./help/self-help-guide"));

/** All entries, top first. */
const entries: UserMenuEntry[] = [
  {
    key: "admin",
    favIcon: "newicon-admin",
    labels: ["userMenu_admin", "Admin", "Beheerder", "Admin"],
    onClick: processAdminMenu,
    // Exact counterpart of the "dashboard" entry's condition: an administrator sees one of the
    // two, others neither. Both run the same action.
    isFor: () => isAdminUser() && !isAdminView(),
  },
  {
    key: "dashboard",
    favIcon: "fa fa-users",
    labels: ["userMenu_managerView", "Manager View", "Managerweergave", "Vista de administrador"],
    onClick: processAdminMenu,
    isFor: () => isAdminUser() && isAdminView(),
  },
  {
    key: "my-profile",
    favIcon: "fa fa-user",
    labels: ["default_accountheader", "My Profile", "Mijn profiel", "Mi perfil"],
    pageUrl: "account-page",
  },
  {
    key: "tooltip",
    favIcon: "newicon-helpguide",
    labels: ["userMenu_guide", "Help Guide", "Helpen", "Ayudar"],
    // Loads the tour, and driver.js with it, at the first click, which keeps them out of the
    // initial load.
    onClick: () => void import("./tour").then(({ tourGuideMenu }) => tourGuideMenu()),
    // On a phone only the administrator view has a tour.
    isFor: () => screen.width > 767 || isAdminView(),
  },
  {
    key: "help",
    favIcon: "newicon-help",
    labels: ["default_help", "Help", "Helpen", "Ayudar"],
    onClick: informationIcon,
  },
  {
    key: "share-company",
    favIcon: "newicon-register_url",
    labels: ["share_title", "Registration URL", "Registratielink", "Enlace de registro"],
    title: () => text("share_hint", "Copy and share this link with your team for registration"),
    onClick: () => openDialog(() => import("./registration-link")),
    // Needs a manager outside the administrator view and a deployment that does not set
    // managesElsewhere.
    isFor: () => isInManagerView() && !deployment.managesElsewhere,
  },
  {
    key: "switch-company",
    favIcon: "newicon-switchcompany",
    labels: ["company_switch", "Switch Company", "Van bedrijf wisselen", "Compañía del interruptor"],
    onClick: () => openDialog(() => import("./switch-company")),
    isFor: () => isInManagerView() && hasSeveralCompanies(),
  },
  {
    key: "logout",
    favIcon: "newicon-logout",
    labels: ["default_logout", "Log Out", "Uitloggen", "Cerrar sesión"],
    onClick: logout,
    // The next entry has the opposite condition. Both have the key "logout", which becomes a React
    // key and an element id, so the two must never be listed together.
    isFor: () => !cameFromPortal(),
  },
  {
    key: "logout",
    favIcon: "fa fa-home",
    favIconTitle: () => text("default_hcmlogout", "HCM Home"),
    labels: ["default_hcmlogout", "HCM Home", "Uitloggen", "Cerrar sesión"],
    // A getter, because the portal's address may not be stored yet when this module loads. The
    // rest pattern in fixedMenuList reads it and copies the result as a plain value, so it is
    // worked out anew for each list.
    get pageUrl() {
      // An empty address falls through as well as a missing one. A normal click runs logout
      // instead of following this link.
      return portalLink() || local.get("hcmUrl") || "#";
    },
    onClick: logout,
    isFor: cameFromPortal,
  },
];

/** The entries for this person, top first. */
export const fixedMenuList = () =>
  entries
    .filter(({ isFor }) => !isFor || isFor())
    .map(({ labels, ...entry }) => ({ ...entry, menuLabel: setMenuLabel(...labels) }));
