import { onShowMsgDialog } from "../common/dialogs";
import { logout } from "../common/identity";
import { local, session } from "../common/stores";
import { processAdminMenu, setMenuLabel } from "./admin-view";
import { openDialog } from "./open-dialog";
import { isAdminUser, isAdminView, isManagerLoggedIn } from "./session";

export interface UserMenuEntry {
  /** Becomes the id of the entry's link. */
  key: string;
  favIcon: string;
  /** English, Dutch, Spanish. */
  labels: [string, string, string];
  /** An entry without a page works by its action alone. */
  pageUrl?: string;
  title?: string;
  favIconTitle?: string;
  onClick?: () => void;
  /** Who has it; everybody when nothing is said. */
  isFor?: () => boolean;
}

const cameFromPortal = () => local.get("isHcmLogin") === "true";
/** A manager's own entries rest while the administrator view is on. */
const isInManagerView = () => isManagerLoggedIn() && !isAdminView();
const hasSeveralProjects = () => (session.read<unknown[]>("projectList") ?? []).length > 1;

/** Not offered at present: whoever decides otherwise changes the entry's last line. */
const nobody = () => false;

/** All entries, top first. */
const entries: UserMenuEntry[] = [
  {
    key: "admin",
    favIcon: "newicon-admin",
    labels: ["Admin", "Beheerder", "Admin"],
    onClick: processAdminMenu,
    isFor: () => isAdminUser() && !isAdminView(),
  },
  {
    key: "dashboard",
    favIcon: "fa fa-users",
    labels: ["Manager View", "Managerweergave", "Vista de administrador"],
    onClick: processAdminMenu,
    isFor: () => isAdminUser() && isAdminView(),
  },
  {
    key: "my-profile",
    favIcon: "fa fa-user",
    labels: ["My Profile", "Mijn profiel", "Mi perfil"],
    pageUrl: "account-page",
  },
  {
    key: "tooltip",
    favIcon: "newicon-helpguide",
    labels: ["Help Guide", "Helpen", "Ayudar"],
    onClick: () => void import("./tour").then(({ tourGuideMenu }) => tourGuideMenu()),
  },
  {
    key: "help",
    favIcon: "newicon-help",
    labels: ["Help", "Helpen", "Ayudar"],
    onClick: () => void onShowMsgDialog("The help pages are being written.", "Help"),
  },
  {
    key: "share-company",
    favIcon: "newicon-register_url",
    labels: ["Registration URL", "Registratielink", "Enlace de registro"],
    title: "Copy and share this link with your team for registration",
    onClick: () => openDialog(() => import("./registration-link")),
    isFor: isInManagerView,
  },
  {
    key: "switch-company",
    favIcon: "newicon-switchcompany",
    labels: ["Switch Company", "Van bedrijf wisselen", "Compañía del interruptor"],
    onClick: () => openDialog(() => import("./switch-company")),
    isFor: () => isInManagerView() && hasSeveralProjects(),
  },
  {
    key: "about-us",
    favIcon: "fa fa-info",
    labels: ["About Quorvane", "Over Quorvane", "Acerca de Quorvane"],
    pageUrl: "about-us",
    isFor: nobody,
  },
  {
    key: "send-feedback",
    favIcon: "fa fa-comments",
    labels: ["Send Feedback", "Feedback verzenden", "Enviar comentarios"],
    onClick: () => openDialog(() => import("./feedback")),
    isFor: nobody,
  },
  {
    key: "logout",
    favIcon: "newicon-logout",
    labels: ["Log Out", "Uitloggen", "Cerrar sesión"],
    onClick: logout,
    isFor: () => !cameFromPortal(),
  },
  {
    key: "logout",
    favIcon: "fa fa-home",
    favIconTitle: "HCM Home",
    labels: ["HCM Home", "Uitloggen", "Cerrar sesión"],
    get pageUrl() {
      return local.get("hcmUrl") || "#";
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
