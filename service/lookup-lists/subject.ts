/*
 * Bundles the handlers, import templates, start step and demo data of the lookup lists for the
 * service.
 */
import type { lookupLists } from "../../contract/lookup-lists";
import type { ServiceSubject } from "../requests/subject";
import { addDemoLists } from "./demo";
import { lookupListHandlers } from "./endpoints";
import { templates } from "./import";
import { giveAllUserTypes } from "./user-types";

export const subject: ServiceSubject<typeof lookupLists> = {
  handlers: lookupListHandlers,
  templates,
  // Without a client id this covers all organisations. Categories that already have a user type
  // are left alone.
  onStart: async (db) => void (await giveAllUserTypes(db)),
  demo: addDemoLists,
};
