import type { ReactNode } from "react";
import { text } from "../common/labels";
import { isAdminUser } from "../common/user";
import { Panel } from "./list-page";
import "./note.css";

/** Shows its screen to administrators, and a note to everybody else. The service checks for itself. */
export const AdminOnly = ({ children }: { children: ReactNode }) =>
  isAdminUser() ? (
    children
  ) : (
    <Panel>
      <p className="empty-state" role="alert">
        {text("clien_project_nopermission", "You have no permission to access this page.")}
      </p>
    </Panel>
  );
