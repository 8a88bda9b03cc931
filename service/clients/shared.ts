export { adoptEarlierMembers, superiorsIn } from "./invite-codes";
export { logoOf } from "./logo";
export { createOrganisation, createProject } from "./organisation";
