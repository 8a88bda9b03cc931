import type { ReactNode } from "react";
import { isAdminUser } from "../common/signed-in/user";
import { text } from "../common/texts/labels";
import { Panel } from "../parts/list-page";
import "../parts/note.css";
import { childMenuList, parentMenuList } from "./menu-lists";
import { currentPage } from "./side-menu-entries";

/** A menu holds only pages that work for its person. */
export const isInMenu = (page: string) =>
  [...parentMenuList(), ...childMenuList()].some(({ pageName }) => pageName === page);

/** Shows its screen to administrators and to holders of its menu entry, a note to others. The service checks for itself. */
export const Permitted = ({ children }: { children: ReactNode }) =>
  isAdminUser() || isInMenu(currentPage()) ? (
    children
  ) : (
    <Panel>
      <p className="empty-state" role="alert">
        {text("clien_project_nopermission", "You have no permission to access this page.")}
      </p>
    </Panel>
  );
