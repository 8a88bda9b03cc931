/*
 * Holds one table from page name to role and derives two types from it, so names and roles are
 * written down once. `as const` keeps each name and role as a literal, while `satisfies` makes the
 * compiler refuse a value that is not a `Role`. `Role` is imported as a type only, so this adds no
 * import at run time.
 */
import type { Role } from "./endpoint";

/**
 * The pages that menu entries open, each with the least user type for which it works. Endpoints, menus and the two
 * permission screens read it here.
 */
export const leastRoles = {
  voxtrel: "employee",
  stackholderfeedback: "signedIn",
  messages: "signedIn",
  "inbox-student": "signedIn",
  pushnotification: "signedIn",
  "pdf-help-guide": "signedIn",
  helpdesk: "signedIn",
  manageUser: "signedIn",
  clientfiledownload: "signedIn",
  rule: "signedIn",
  rule_details: "signedIn",
  "rule-group": "signedIn",
  "custom-model": "signedIn",
  custommodelassignment: "signedIn",
  "subject-action": "signedIn",
  ostrel: "signedIn",
  customerProfileSearch: "signedIn",
  "customer-profile-details": "signedIn",
  customerProfile: "signedIn",
  "customer-profile-details-Brelton": "signedIn",
  cluster_details: "signedIn",
  customerProfileTavrel: "signedIn",
  customerProfileDrumo: "signedIn",
  "customer-segment": "signedIn",
  poitracker: "signedIn",
  socialMediaData: "signedIn",

  // They show concerns.
  thrumwell: "responder",
  inbox: "responder",
  worklist: "responder",
  configureChartPage: "responder",
  reports: "responder",

  "holiday-message": "manager",
  poi: "manager",
  manageIncidentReport: "manager",
  category: "manager",
  incidentlocation: "manager",
  reportactions: "manager",
  riskType: "manager",
  "resolution-option-type": "manager",
  configpage: "manager",
  configpage_backup: "manager",
  reachOut: "manager",
  customreachout: "manager",
  reachoutNotification: "manager",
  eventnotification: "manager",
  "escalation-method": "manager",
  scheduler: "manager",
  scheduler_event: "manager",
  viewReport: "manager",
  displayFailUserImportDetails: "manager",
  displaySuccessUserImportDetails: "manager",

  createprojectclient: "admin",
  manageInviteCode: "admin",
  manageRole: "admin",
  manageUserPermission: "admin",
  bulkUpload: "admin",
  managebulkupload: "admin",
} as const satisfies Record<string, Role>;

/**
 * A page renamed or removed above no longer compiles where its old name is passed as a `MenuPage`,
 * as in `importResult`.
 */
export type MenuPage = keyof typeof leastRoles;
/**
 * Only the roles that occur as values above, not the whole of `Role`: "employee" is in it through
 * `voxtrel` alone and would drop out with that entry.
 */
export type LeastRole = (typeof leastRoles)[MenuPage];
