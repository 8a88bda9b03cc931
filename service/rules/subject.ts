import type { rules } from "../../contract/rules";
import type { ServiceSubject } from "../core/subject";
import { addDemoRules } from "./demo-rules";
import { groupHandlers, ruleHandlers } from "./rules";

export const subject: ServiceSubject<typeof rules> = {
  handlers: { restMatrelWsUrl: { ...ruleHandlers, ...groupHandlers } },
  demo: addDemoRules,
};
