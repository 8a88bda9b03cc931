/*
 * Joins the shell's call handlers and the label file routes into one service subject.
 */
import type { shell } from "../../contract/shell";
import type { ServiceSubject } from "../requests/subject";
import { shellHandlers } from "./endpoints";
import { serveLabels } from "./label-files";

export const subject: ServiceSubject<typeof shell> = {
  handlers: shellHandlers,
  routes: serveLabels,
};
