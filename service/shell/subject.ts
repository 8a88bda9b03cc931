import type { shell } from "../../contract/shell";
import type { ServiceSubject } from "../requests/subject";
import { serveClientLogo } from "./client-logo";
import { shellHandlers } from "./endpoints";
import { serveLabels } from "./label-files";

export const subject: ServiceSubject<typeof shell> = {
  handlers: shellHandlers,
  routes(app, service) {
    serveLabels(app);
    serveClientLogo(app, service);
  },
};
