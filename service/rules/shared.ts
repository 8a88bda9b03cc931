export { demoRules } from "./demo-rules";
export { addFirstRuleGroups } from "./rules";
export { selectedPeople } from "./selection";
