export { demoRules } from "./demo-rules";
export { parseRuleIds, rulesOf, selectedPeople } from "./selection";
