import type { Db } from "../core/database";
import { type MenuNames, menuEntry, module, role, roleMenu } from "../tables/menus";
import { userType } from "../tables/people";

export const roles = {
  reporter: 1,
  teamLead: 2,
  manager: 3,
  administrator: 4,
  stakeholder: 5,
} as const;
type Role = keyof typeof roles;

interface Menu {
  /** The guided tour and other screens find the entries below 500 by their ids. */
  id: number;
  name: string;
  key: string;
  page?: string;
  for: Role[];
  names?: MenuNames;
  children?: [id: number, name: string, page: string][];
}

const everyRole: Role[] = ["reporter", "teamLead", "manager", "administrator"];
const responders: Role[] = ["teamLead", "manager", "administrator"];

const menus: Menu[] = [
  {
    id: 40,
    name: "Dashboard",
    key: "menu_dashboard",
    page: "thrumwell",
    for: responders,
    names: {
      de: "Übersicht",
      sv: "Översikt",
      es: "Panel",
      fr: "Tableau de bord",
      nl: "Dashboard",
      ja: "ダッシュボード",
    },
  },
  {
    id: 384,
    name: "Alerts",
    key: "menu_alerts",
    page: "holiday-message",
    for: ["manager", "administrator"],
    names: {
      de: "Hinweise",
      sv: "Information",
      es: "Avisos",
      fr: "Alertes",
      nl: "Meldingen",
      ja: "お知らせ",
    },
  },
  {
    id: 256,
    name: "Inbox",
    key: "menu_inbox",
    page: "inbox",
    for: responders,
    names: {
      de: "Posteingang",
      sv: "Inkorg",
      es: "Bandeja",
      fr: "Boîte de réception",
      nl: "Postvak IN",
      ja: "受信箱",
    },
  },
  {
    id: 65,
    name: "Report Incident",
    key: "menu_incident_report",
    page: "voxtrel",
    for: everyRole,
    names: {
      de: "Vorfall melden",
      sv: "Rapportera händelse",
      es: "Informar de un incidente",
      fr: "Signaler un incident",
      nl: "Incident melden",
      ja: "問題を報告",
    },
  },
  {
    id: 400,
    name: "Report Feedback",
    key: "menu_incident_report",
    page: "stackholderfeedback",
    for: ["stakeholder"],
    names: {
      de: "Feedback geben",
      sv: "Lämna feedback",
      es: "Enviar comentarios",
      fr: "Donner un avis",
      nl: "Feedback geven",
      ja: "フィードバックを送る",
    },
  },
  {
    id: 386,
    name: "Messages",
    key: "menu_messages",
    page: "messages",
    for: [...everyRole, "stakeholder"],
    names: {
      de: "Nachrichten",
      sv: "Meddelanden",
      es: "Mensajes",
      fr: "Messages",
      nl: "Berichten",
      ja: "メッセージ",
    },
  },
  {
    id: 500,
    name: "Configure",
    key: "menu_configure",
    for: ["administrator"],
    names: {
      de: "Einstellungen",
      sv: "Inställningar",
      es: "Configuración",
      fr: "Configuration",
      nl: "Instellingen",
      ja: "設定",
    },
    children: [
      [501, "Clients and Projects", "createprojectclient"],
      [502, "Invite Codes", "manageInviteCode"],
      [503, "Incident Lists", "manageIncidentReport"],
      [504, "Report Actions", "reportactions"],
      [505, "Categories", "category"],
      [506, "Incident Locations", "incidentlocation"],
      [507, "Risk Types", "riskType"],
      [508, "Resolution Options", "resolution-option-type"],
      [509, "Dashboard Pages", "configpage"],
      [510, "Dashboard Pages (Older)", "configpage_backup"],
      [511, "My Charts", "configureChartPage"],
    ],
  },
  {
    id: 520,
    name: "Users",
    key: "user_list",
    for: ["administrator"],
    names: {
      de: "Benutzer",
      sv: "Användare",
      es: "Usuarios",
      fr: "Utilisateurs",
      nl: "Gebruikers",
      ja: "ユーザー",
    },
    children: [
      [521, "Manage Users", "manageUser"],
      [522, "Roles", "manageRole"],
      [523, "Permissions", "manageUserPermission"],
      [524, "Bulk Upload", "bulkUpload"],
      [525, "Upload Overview", "managebulkupload"],
      [526, "Failed Imports", "displayFailUserImportDetails"],
      [527, "Successful Imports", "displaySuccessUserImportDetails"],
      [528, "Client Files", "clientfiledownload"],
    ],
  },
  {
    id: 540,
    name: "Reach Out",
    key: "menu_reachout",
    for: ["administrator"],
    names: {
      de: "Benachrichtigen",
      sv: "Utskick",
      es: "Comunicación",
      fr: "Communication",
      nl: "Berichtgeving",
      ja: "連絡",
    },
    children: [
      [541, "Reach Out", "reachOut"],
      [542, "Custom Reach Out", "customreachout"],
      [543, "Event Notification", "eventnotification"],
      [544, "Escalation Methods", "escalation-method"],
      [545, "Push Notifications", "pushnotification"],
      [546, "Scheduler", "scheduler"],
      [547, "Event Scheduler", "scheduler_event"],
    ],
  },
  {
    id: 560,
    name: "Rules and Models",
    key: "menu_matrel",
    for: ["administrator"],
    names: {
      de: "Regeln und Modelle",
      sv: "Regler och modeller",
      es: "Reglas y modelos",
      fr: "Règles et modèles",
      nl: "Regels en modellen",
      ja: "ルールとモデル",
    },
    children: [
      [561, "Rules", "rule"],
      [562, "Rule Details", "rule_details"],
      [563, "Rule Groups", "rule-group"],
      [564, "Models", "custom-model"],
      [565, "Model Assignment", "custommodelassignment"],
      [566, "Subjects and Actions", "subject-action"],
      [567, "Rule Chat Editor", "ostrel"],
    ],
  },
  {
    id: 580,
    name: "Customers",
    key: "menu_customers",
    for: ["administrator"],
    names: { de: "Kunden", sv: "Kunder", es: "Clientes", fr: "Clients", nl: "Klanten", ja: "顧客" },
    children: [
      [581, "Customer Search", "customerProfileSearch"],
      [582, "Customer Details", "customer-profile-details"],
      [583, "Customer Profile", "customerProfile"],
      [584, "Energy Customers", "customer-profile-details-Brelton"],
      [585, "Clusters", "cluster_details"],
      [586, "Applicants", "customerProfileTavrel"],
      [587, "Claims", "customerProfileDrumo"],
      [588, "Customer Segments", "customer-segment"],
      [589, "Social Tracker", "poitracker"],
      [590, "Social Posts", "socialMediaData"],
    ],
  },
  {
    id: 600,
    name: "Reports",
    key: "menu_reports",
    for: ["administrator"],
    names: {
      de: "Berichte",
      sv: "Rapporter",
      es: "Informes",
      fr: "Rapports",
      nl: "Rapporten",
      ja: "レポート",
    },
    children: [
      [601, "Reports", "reports"],
      [602, "Custom Reports", "viewReport"],
    ],
  },
  {
    id: 620,
    name: "Older Inboxes",
    key: "menu_inbox",
    for: ["administrator"],
    names: {
      de: "Ältere Postfächer",
      sv: "Äldre inkorgar",
      es: "Bandejas anteriores",
      fr: "Anciennes boîtes",
      nl: "Oudere postvakken",
      ja: "旧受信箱",
    },
    children: [
      [621, "Worklist", "worklist"],
      [622, "Reporter Inbox", "inbox-student"],
    ],
  },
  {
    id: 640,
    name: "Help Desk",
    key: "menu_help_desk",
    for: ["administrator"],
    names: { de: "Hilfe", sv: "Hjälp", es: "Ayuda", fr: "Assistance", nl: "Helpdesk", ja: "ヘルプデスク" },
    children: [
      [641, "Help Desk", "helpdesk"],
      [642, "User Manual", "pdf-help-guide"],
    ],
  },
];

/** What the menus of the pages lead to; the last three stand in menus that the pages make themselves. */
export const menuPages: ReadonlySet<string> = new Set([
  ...menus.flatMap(({ page = "", children = [] }) => [page, ...children.map(([, , child]) => child)]),
  "account-page",
  "administration",
  "poi",
]);

const modules = [{ id: 1, code: "ORVIX", name: "ORVIX", iconName: "module-orvix", position: 1 }];
const userTypes = [
  { id: 1, code: "ST", name: "Employee" },
  { id: 2, code: "TH", name: "Team Lead" },
  { id: 3, code: "HM", name: "Manager" },
];

/** The menus that every organisation has. They are written anew at each start; permissions given by hand stay. */
export async function loadMenus(db: Db) {
  await db.insert(userType).values(userTypes).onConflictDoNothing();
  await db.insert(module).values(modules).onConflictDoNothing();
  await db
    .insert(role)
    .values(Object.entries(roles).map(([name, id]) => ({ id, name })))
    .onConflictDoNothing();
  for (const [position, menu] of menus.entries()) {
    const entry = {
      moduleId: 1,
      name: menu.name,
      names: menu.names ?? {},
      labelKey: menu.key,
      pageName: menu.page ?? "",
      position,
    };
    const entries = [
      { ...entry, id: menu.id, parentId: null },
      ...(menu.children ?? []).map(([id, name, pageName], i) => ({
        ...entry,
        id,
        parentId: menu.id,
        name,
        names: {},
        pageName,
        position: i,
      })),
    ];
    for (const { id, ...values } of entries)
      await db
        .insert(menuEntry)
        .values({ id, ...values })
        .onConflictDoUpdate({ target: menuEntry.id, set: values });
    const permissions = entries.flatMap(({ id: menuId }) =>
      menu.for.map((name) => ({ menuId, roleId: roles[name] })),
    );
    await db.insert(roleMenu).values(permissions).onConflictDoNothing();
  }
}
