export { TemplateLink } from "./template-link";
