/*
 * Joins the handlers and the logo route into one subject, typed by the clients contract.
 */
import type { clients } from "../../contract/clients";
import type { ServiceSubject } from "../requests/subject";
import { clientHandlers } from "./endpoints";
import { serveLogo } from "./logo";

export const subject: ServiceSubject<typeof clients> = {
  handlers: clientHandlers,
  routes: serveLogo,
};
