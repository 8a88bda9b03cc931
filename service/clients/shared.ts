export { adoptEarlierMembers, superiorsIn } from "./invite-codes";
export { logoOf, logoTypes } from "./logo";
export { createOrganisation, createProject } from "./organisation";
