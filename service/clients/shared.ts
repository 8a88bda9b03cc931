export { adoptEarlierMembers, superiorsIn } from "./invite-codes";
export { createOrganisation, createProject, randomCode } from "./organisation";
