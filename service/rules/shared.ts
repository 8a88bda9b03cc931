export { demoRules } from "./demo-rules";
export { selectedPeople } from "./selection";
