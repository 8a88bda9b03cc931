export { createOrganisation, createProject, randomCode } from "./organisation";
