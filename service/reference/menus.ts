/*
 * Lists the menu entries of the service as plain data: which page each one opens, which built-in
 * roles start with it and under which text it is shown. The tree has two levels, entries at the
 * top and children below them. Holding an entry is one half of the right to a page; `hasAccess` in
 * requests/access.ts also asks whether the person's rank fits the least role of that page.
 */
import type { MenuPage } from "../../contract/pages";
import type { BuiltInRole } from "../tables/menus";

/**
 * A child always has a page, so it cannot be a group of its own. Its roles are those of the parent
 * and `alsoFor` together: 545 stands below 540, which is for administrators, and names managers
 * besides. Managers therefore get 540 and 545, but not 542, which names nobody more.
 */
type Child = [id: number, text: string, page: MenuPage, alsoFor?: BuiltInRole[]];

/**
 * The `id` is what tells entries apart, since a `key` may occur twice: 520 and 530 both have
 * "user_list". Stored grants refer to the id as well, so a changed number would lose them.
 */
export interface Menu {
  /** The guided tour and other screens find the entries below 500 by their ids. */
  id: number;
  /** Pages know its icon by it. It is also the key of its name among the screen texts, where `text` is missing. */
  key: string;
  /**
   * Needed where entries share a key but not a name: 400 has the key of 65 and is shown as
   * "menu_stakeholder_feedback".
   */
  text?: string;
  /**
   * Entries without a page are mere parents and have `children`, `onRequest` or both; those with a
   * page have neither.
   */
  page?: MenuPage;
  for: BuiltInRole[];
  /** `alsoFor` gives a child, and with it its parent, to more roles. */
  children?: Child[];
  /** Children that a system for reports can do without: organisations start without them, and administrators can grant them. */
  onRequest?: Child[];
}

/**
 * Leaves out both stakeholder roles in spite of its name; an entry for everybody has to add
 * `stakeholders`, as 386 does.
 */
const everyRole: BuiltInRole[] = ["reporter", "teamLead", "manager", "administrator"];
/**
 * Overlaps with `stakeholders` in "stakeholderRespondent", which so gets 40 and 256 from here and
 * 400 from there. A plain stakeholder gets 400 and 386.
 */
const responders: BuiltInRole[] = ["teamLead", "manager", "administrator", "stakeholderRespondent"];
const stakeholders: BuiltInRole[] = ["stakeholder", "stakeholderRespondent"];

/**
 * The order is not that of the ids, and a number does not tell the parent: 511 stands below 610. A
 * page that an endpoint names in its access must occur here, and each name needs an English text;
 * access.test.ts checks both.
 */
export const menus: Menu[] = [
  {
    id: 40,
    key: "menu_dashboard",
    page: "thrumwell",
    for: responders,
  },
  {
    id: 384,
    key: "menu_alerts",
    page: "holiday-message",
    for: ["manager", "administrator"],
  },
  {
    id: 256,
    key: "menu_inbox",
    page: "inbox",
    for: responders,
  },
  {
    id: 65,
    key: "menu_incident_report",
    page: "voxtrel",
    for: everyRole,
  },
  {
    id: 400,
    key: "menu_incident_report",
    text: "menu_stakeholder_feedback",
    page: "stackholderfeedback",
    for: stakeholders,
  },
  {
    id: 386,
    key: "menu_messages",
    page: "messages",
    for: [...everyRole, ...stakeholders],
  },
  {
    id: 530,
    key: "user_list",
    text: "menu_user_setup",
    page: "poi",
    for: ["manager", "administrator"],
  },
  {
    id: 500,
    key: "menu_configure",
    for: ["administrator"],
    children: [
      [505, "menu_categories", "category"],
      [506, "menu_incident_locations", "incidentlocation"],
      [504, "menu_report_actions", "reportactions"],
      [502, "menu_invite_codes", "manageInviteCode"],
      [501, "menu_projects", "createprojectclient"],
    ],
    onRequest: [
      [503, "menu_incident_lists", "manageIncidentReport"],
      [507, "menu_risk_types", "riskType"],
      [508, "menu_resolutions", "resolution-option-type"],
      [509, "menu_dashboard_pages", "configpage"],
      [510, "menu_older_dashboard_pages", "configpage_backup"],
    ],
  },
  {
    id: 520,
    key: "user_list",
    text: "menu_users",
    for: ["administrator"],
    children: [
      [522, "menu_roles", "manageRole"],
      [523, "menu_permissions", "manageUserPermission"],
    ],
    onRequest: [
      [521, "menu_manage_users", "manageUser"],
      [524, "menu_user_import", "bulkUpload"],
      [525, "menu_user_import_log", "managebulkupload"],
      [526, "menu_failed_imports", "displayFailUserImportDetails", ["manager"]],
      [527, "menu_successful_imports", "displaySuccessUserImportDetails", ["manager"]],
      [528, "menu_client_files", "clientfiledownload"],
    ],
  },
  {
    id: 540,
    key: "menu_reachout",
    for: ["administrator"],
    children: [
      [542, "menu_custom_reachout", "customreachout"],
      [545, "menu_push_notification", "pushnotification", ["manager"]],
      [548, "menu_template_notification", "reachoutNotification", ["manager"]],
    ],
    onRequest: [
      [541, "menu_reachout", "reachOut"],
      [543, "menu_event_notification", "eventnotification"],
      [544, "menu_escalation_methods", "escalation-method"],
      [546, "menu_scheduler", "scheduler"],
      [547, "menu_event_scheduler", "scheduler_event"],
    ],
  },
  {
    // Pages show an entry with the key "menu_reports" to administrators only.
    id: 600,
    key: "menu_analysis",
    text: "menu_reports",
    page: "reports",
    for: ["administrator"],
  },
  {
    id: 610,
    key: "menu_analysis",
    for: ["manager", "administrator"],
    children: [
      [511, "menu_charts", "configureChartPage", ["teamLead", "stakeholderRespondent"]],
      [602, "menu_custom_reports", "viewReport"],
    ],
  },
  {
    id: 560,
    key: "menu_matrel",
    for: ["administrator"],
    onRequest: [
      [561, "menu_rules", "rule"],
      [562, "menu_rule_details", "rule_details"],
      [563, "menu_rule_groups", "rule-group"],
      [564, "menu_models", "custom-model"],
      [565, "menu_model_assignment", "custommodelassignment"],
      [566, "menu_subjects", "subject-action"],
      [567, "menu_rule_chats", "ostrel"],
    ],
  },
  {
    id: 580,
    key: "menu_customers",
    for: ["administrator"],
    onRequest: [
      [581, "menu_customer_search", "customerProfileSearch"],
      [582, "menu_customer_details", "customer-profile-details"],
      [583, "menu_customer_profile", "customerProfile"],
      [584, "menu_energy_customers", "customer-profile-details-Brelton"],
      [585, "menu_clusters", "cluster_details"],
      [586, "menu_applicants", "customerProfileTavrel"],
      [587, "menu_claims", "customerProfileDrumo"],
      [588, "menu_customer_segments", "customer-segment"],
      [589, "menu_social_tracker", "poitracker"],
      [590, "menu_social_posts", "socialMediaData"],
    ],
  },
  {
    id: 620,
    key: "menu_inbox",
    text: "menu_older_inboxes",
    for: ["administrator"],
    onRequest: [
      [621, "menu_worklist", "worklist"],
      [622, "menu_reporter_inbox", "inbox-student"],
    ],
  },
  {
    id: 640,
    key: "menu_help_desk",
    for: ["administrator"],
    children: [[642, "menu_manual", "pdf-help-guide"]],
    onRequest: [[641, "menu_help_desk", "helpdesk"]],
  },
];
