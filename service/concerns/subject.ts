import type { concerns } from "../../contract/concerns";
import type { ServiceSubject } from "../requests/subject";
import { serveAttachments } from "./attachments";
import { addConcerns } from "./demo";
import { concernHandlers } from "./endpoints";

export const subject: ServiceSubject<typeof concerns> = {
  handlers: concernHandlers,
  routes: serveAttachments,
  demo: addConcerns,
};
