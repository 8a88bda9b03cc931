/*
 * Joins the rule, group, model, assignment, chat and import handlers into one subject, along with
 * the template route, the demo data and a start step.
 */
import type { rules } from "../../contract/rules";
import type { ServiceSubject } from "../requests/subject";
import { chatHandlers } from "./chat";
import { importHandlers, serveTemplate } from "./chat-import";
import { addDemo } from "./demo";
import { assignmentHandlers, modelHandlers } from "./models";
import { addFirstRuleGroups, groupHandlers, ruleHandlers } from "./rules";

export const subject: ServiceSubject<typeof rules> = {
  handlers: {
    restMatrelWsUrl: { ...ruleHandlers, ...groupHandlers, ...modelHandlers, ...assignmentHandlers },
    restOstrelWsUrl: chatHandlers,
    restDtsUtilityWsUrl: importHandlers,
  },
  routes: serveTemplate,
  // `void` drops the result, but the await stays, so a failure still rejects onStart.
  onStart: async (db) => void (await addFirstRuleGroups(db)),
  demo: addDemo,
};
