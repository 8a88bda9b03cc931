export { completeSignUp } from "./stakeholders";
