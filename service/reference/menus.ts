import { and, eq, inArray, or, type SQL, sql } from "drizzle-orm";
import type { MenuPage } from "../../contract/pages";
import type { Db } from "../core/database";
import { client } from "../tables/clients";
import { type BuiltInRole, defaultMenu, menuEntry, module, role, roleMenu } from "../tables/menus";
import { userType } from "../tables/people";
import { additions } from "./languages";
import { userTypes } from "./user-types";

interface Menu {
  /** The guided tour and other screens find the entries below 500 by their ids. */
  id: number;
  /** Pages know its icon by it. It is also the key of its name among the screen texts, where `text` is missing. */
  key: string;
  text?: string;
  page?: MenuPage;
  for: BuiltInRole[];
  /** `alsoFor` gives a child, and with it its parent, to more roles. */
  children?: [id: number, text: string, page: MenuPage, alsoFor?: BuiltInRole[]][];
}

const everyRole: BuiltInRole[] = ["reporter", "teamLead", "manager", "administrator"];
const responders: BuiltInRole[] = ["teamLead", "manager", "administrator", "stakeholderRespondent"];
const stakeholders: BuiltInRole[] = ["stakeholder", "stakeholderRespondent"];

const menus: Menu[] = [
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
    id: 500,
    key: "menu_configure",
    for: ["administrator"],
    children: [
      [501, "menu_projects", "createprojectclient"],
      [502, "menu_invite_codes", "manageInviteCode"],
      [503, "menu_incident_lists", "manageIncidentReport"],
      [504, "menu_report_actions", "reportactions"],
      [505, "menu_categories", "category"],
      [506, "menu_incident_locations", "incidentlocation"],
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
      [521, "menu_manage_users", "manageUser"],
      [522, "menu_roles", "manageRole"],
      [523, "menu_permissions", "manageUserPermission"],
      [524, "menu_user_import", "bulkUpload"],
      [525, "menu_user_import_log", "managebulkupload"],
      [526, "menu_failed_imports", "displayFailUserImportDetails", ["manager"]],
      [527, "menu_successful_imports", "displaySuccessUserImportDetails", ["manager"]],
      [528, "menu_client_files", "clientfiledownload"],
    ],
  },
  {
    id: 530,
    key: "user_list",
    text: "menu_user_setup",
    page: "poi",
    for: ["manager", "administrator"],
  },
  {
    id: 540,
    key: "menu_reachout",
    for: ["administrator"],
    children: [
      [541, "menu_reachout", "reachOut"],
      [542, "menu_custom_reachout", "customreachout"],
      [543, "menu_event_notification", "eventnotification"],
      [544, "menu_escalation_methods", "escalation-method"],
      [545, "menu_push_notification", "pushnotification", ["manager"]],
      [548, "menu_template_notification", "reachoutNotification", ["manager"]],
      [546, "menu_scheduler", "scheduler"],
      [547, "menu_event_scheduler", "scheduler_event"],
    ],
  },
  {
    id: 560,
    key: "menu_matrel",
    for: ["administrator"],
    children: [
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
    children: [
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
    // Pages show an entry with the key "menu_reports" to administrators only.
    id: 600,
    key: "menu_analysis",
    text: "menu_reports",
    for: ["administrator"],
    children: [[601, "menu_reports", "reports"]],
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
    id: 620,
    key: "menu_inbox",
    text: "menu_older_inboxes",
    for: ["administrator"],
    children: [
      [621, "menu_worklist", "worklist"],
      [622, "menu_reporter_inbox", "inbox-student"],
    ],
  },
  {
    id: 640,
    key: "menu_help_desk",
    for: ["administrator"],
    children: [
      [641, "menu_help_desk", "helpdesk"],
      [642, "menu_manual", "pdf-help-guide"],
    ],
  },
];

/** Few organisations have what these pages show: energy customers, applicants and claims. Administrators can grant them. */
export const pagesOnRequest = [584, 586, 587];

const modules = [{ id: 1, code: "ORVIX", name: "ORVIX", iconName: "module-orvix", position: 1 }];

function entries() {
  const texts = Object.entries(additions());
  const named = (key: string) => {
    const names = Object.fromEntries(texts.map(([language, labels]) => [language, labels[key]]));
    return { name: names.en_us ?? key, names };
  };
  const all = menus.flatMap(({ id, key, text = key, page = "", children = [] }, position) =>
    [
      { ...named(text), id, parentId: null, pageName: page, position },
      ...children.map(([childId, childText, pageName], i) => ({
        ...named(childText),
        id: childId,
        parentId: id,
        pageName,
        position: i,
      })),
    ].map((entry) => ({ ...entry, moduleId: 1, labelKey: key })),
  );
  const ids = all.map(({ id }) => id);
  const repeated = ids.find((id, i) => ids.indexOf(id) !== i);
  if (repeated) throw new Error(`Two menu entries have the id ${repeated}.`);
  return all;
}

const defaults = menus
  .flatMap(({ id, for: roles, children = [] }) =>
    [
      [id, [...roles, ...children.flatMap(([, , , alsoFor = []]) => alsoFor)]] as const,
      ...children.map(([childId, , , alsoFor = []]) => [childId, [...roles, ...alsoFor]] as const),
    ].flatMap(([menuId, holders]) => [...new Set(holders)].map((builtIn) => ({ menuId, builtIn }))),
  )
  .filter(({ menuId }) => !pagesOnRequest.includes(menuId));

/** Writes the menu entries anew, and grants those that are new to the built-in roles of every client. */
export async function loadMenus(db: Db) {
  await db
    .insert(userType)
    .values([...userTypes])
    .onConflictDoNothing();
  await db.insert(module).values(modules).onConflictDoNothing();
  await db
    .insert(menuEntry)
    .values(entries())
    .onConflictDoUpdate({
      target: menuEntry.id,
      set: {
        name: sql`excluded.name`,
        names: sql`excluded.names`,
        parentId: sql`excluded.parent_id`,
        pageName: sql`excluded.page_name`,
        position: sql`excluded.position`,
        labelKey: sql`excluded.label_key`,
      },
    });
  await db.delete(defaultMenu).where(inArray(defaultMenu.menuId, pagesOnRequest));
  const added = await db.insert(defaultMenu).values(defaults).onConflictDoNothing().returning();
  if (added.length === 0) return;
  for (const builtIn of new Set(added.map((entry) => entry.builtIn))) await addMissingRole(db, builtIn);
  await grantDefaults(
    db,
    or(
      ...added.map(({ builtIn, menuId }) =>
        and(eq(defaultMenu.builtIn, builtIn), eq(defaultMenu.menuId, menuId)),
      ),
    ),
  );
}

const grantDefaults = (db: Db, which: SQL | undefined) =>
  db
    .insert(roleMenu)
    .select(
      db
        .select({ roleId: role.id, menuId: defaultMenu.menuId })
        .from(role)
        .innerJoin(defaultMenu, eq(defaultMenu.builtIn, role.builtIn))
        .where(which),
    )
    .onConflictDoNothing();

const roleNames: Record<BuiltInRole, string> = {
  reporter: "Reporter",
  teamLead: "Team Lead",
  manager: "Manager",
  administrator: "Administrator",
  stakeholder: "Stakeholder",
  stakeholderRespondent: "Stakeholder Respondent",
};

/** For the clients that are older than this built-in role. */
const addMissingRole = (db: Db, builtIn: BuiltInRole) =>
  db.execute(sql`
    insert into ${role} (client_id, name, built_in)
    select id, ${roleNames[builtIn]}, ${builtIn} from ${client} on conflict do nothing`);

/** Gives a new client its built-in roles with their menus. */
export async function addBuiltInRoles(db: Db, clientId: number) {
  await db.insert(role).values(
    Object.entries(roleNames).map(([builtIn, name]) => ({
      clientId,
      name,
      builtIn: builtIn as BuiltInRole,
    })),
  );
  await grantDefaults(db, eq(role.clientId, clientId));
}
