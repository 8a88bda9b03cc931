import { logout } from "../common/identity";
import { local, session } from "../common/stores";
import { processAdminMenu, setMenuLabel } from "./admin-view";
import { isAdminUser, isAdminView, isManagerLoggedIn } from "./session";

export interface UserMenuEntry {
  key: string;
  menuLabel: string;
  favIcon: string;
  /** An entry without a page works by its action alone. */
  pageUrl?: string;
  title?: string;
  onClick?: () => void;
}

/** What the user menu's entries open; the footer's dialogs join in once they are there. */
export const userMenuActions: Record<"tooltip" | "help" | "share-company" | "switch-company", () => void> = {
  tooltip: () => {},
  help: () => {},
  "share-company": () => {},
  "switch-company": () => {},
};

const entry = (
  key: string,
  favIcon: string,
  labels: [string, string, string],
  more: Partial<UserMenuEntry> = {},
) => ({
  key,
  favIcon,
  menuLabel: setMenuLabel(...labels),
  ...more,
});

function logoutEntry(): UserMenuEntry {
  const labels: [string, string, string] = ["Log Out", "Uitloggen", "Cerrar sesión"];
  if (local.get("isHcmLogin") !== "true")
    return entry("logout", "newicon-logout", labels, { onClick: logout });
  const pageUrl = local.get("hcmUrl") || "#";
  return entry("logout", "fa fa-home", ["HCM Home", labels[1], labels[2]], { pageUrl, onClick: logout });
}

/** The entries for this person, top first. */
export function fixedMenuList(): UserMenuEntry[] {
  const adminView = isAdminView();
  const asManager = isManagerLoggedIn() && !adminView;
  const projects = session.read<unknown[]>("projectList") ?? [];
  const { tooltip, help } = userMenuActions;
  const adminSwitch = adminView
    ? entry("dashboard", "fa fa-users", ["Manager View", "Managerweergave", "Vista de administrador"], {
        onClick: processAdminMenu,
      })
    : entry("admin", "newicon-admin", ["Admin", "Beheerder", "Admin"], { onClick: processAdminMenu });
  return [
    ...(isAdminUser() ? [adminSwitch] : []),
    entry("my-profile", "fa fa-user", ["My Profile", "Mijn profiel", "Mi perfil"], {
      pageUrl: "account-page",
    }),
    entry("tooltip", "newicon-helpguide", ["Help Guide", "Helpen", "Ayudar"], { onClick: () => tooltip() }),
    entry("help", "newicon-help", ["Help", "Helpen", "Ayudar"], { onClick: () => help() }),
    ...(asManager
      ? [
          entry(
            "share-company",
            "newicon-register_url",
            ["Registration URL", "Registratielink", "Enlace de registro"],
            {
              title: "Copy and share this link with your team for registration",
              onClick: () => userMenuActions["share-company"](),
            },
          ),
        ]
      : []),
    ...(asManager && projects.length > 1
      ? [
          entry(
            "switch-company",
            "newicon-switchcompany",
            ["Switch Company", "Van bedrijf wisselen", "Compañía del interruptor"],
            {
              onClick: () => userMenuActions["switch-company"](),
            },
          ),
        ]
      : []),
    logoutEntry(),
  ];
}
