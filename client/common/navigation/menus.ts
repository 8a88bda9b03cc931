/*
 * Types for one entry of the parentMenuList that loadMenus answers, and for a project.
 */
import type { Answer } from "../../../contract/subjects";

export type MenuEntry = NonNullable<Answer<"restAdminWsUrl", "loadMenus">["parentMenuList"]>[number];
export interface Project {
  projectId: number;
  projectName: string;
}
