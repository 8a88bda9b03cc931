import type { ReactNode } from "react";
import { text } from "../common/labels";
import { isAdminUser } from "../common/user";
import { Panel } from "./list-page";

/** Shows its screen to administrators, and a note to everybody else. The service checks for itself. */
export const AdminOnly = ({ children }: { children: ReactNode }) =>
  isAdminUser() ? (
    children
  ) : (
    <Panel>
      <p role="alert">{text("clien_project_nopermission", "You have no permission to access this page.")}</p>
    </Panel>
  );
