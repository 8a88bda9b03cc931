/*
 * Decides which help tabs a role sees and which pictures stand behind each. A caller first gets
 * the tabs from role, admin flag and audience, then passes one of them with the same role and
 * audience to get its pictures. Both lookups go through roleOf, so they agree on a role's code.
 */
import { type Audience, type ListName, screenshotLists } from "./screenshot-lists";

export const maintabname = ["Application Overview", "User Guide", "FAQ"] as const;
export type MainTab = (typeof maintabname)[number];
export type RoleTab = "Dashboard" | "Alerts" | "Inbox" | "Report Incident" | "Report Feedback" | "Messages";

const memberManagerTabs: RoleTab[] = ["Dashboard", "Alerts", "Inbox", "Report Incident", "Messages"];

/**
 * With satisfies, each entry must cover both audiences, yet the key names stay known to the
 * compiler.
 */
const tabLists = {
  employeeTabJson: {
    stakeholder: ["Report Feedback", "Messages"],
    member: ["Report Incident", "Messages"],
  },
  teamLeadTabJson: {
    stakeholder: ["Dashboard", "Inbox", "Report Feedback", "Messages"],
    member: ["Dashboard", "Inbox", "Report Incident", "Messages"],
  },
  managerTabJson: { stakeholder: ["Dashboard", "Inbox"], member: memberManagerTabs },
  managerAndAdminTabJson: {
    stakeholder: ["Dashboard", "Alerts", "Inbox", "Messages"],
    member: memberManagerTabs,
  },
} satisfies Record<string, Record<Audience, RoleTab[]>>;

const roleOf = (code: string) => (code === "Manager" ? "HM" : code);

/** The tabs of a role; none for an unknown role or an unknown admin flag. */
export function getTabNameForSlider(roleCode: string, adminFlag: string, audience: Audience): RoleTab[] {
  const role = roleOf(roleCode);
  // The admin flag plays no part for "ST" and "TH"; it matters for "HM" alone.
  if (role === "ST") return tabLists.employeeTabJson[audience];
  if (role === "TH") return tabLists.teamLeadTabJson[audience];
  if (role === "HM" && adminFlag === "Y") return tabLists.managerAndAdminTabJson[audience];
  if (role === "HM" && adminFlag === "N") return tabLists.managerTabJson[audience];
  return [];
}

/**
 * Serves both report tabs, because the audience picks the set: the same list name leads to
 * incident pictures for members and feedback pictures for stakeholders.
 */
const reportLists = {
  ST: "employeeReportIncidentJson",
  TH: "teamLeadReportIncidentJson",
  HM: "managerReportIncidentJson",
} as const;

const contents: Record<RoleTab, Record<string, ListName>> = {
  Dashboard: { TH: "teamLeadDashboardJson", HM: "managerDashboardJson" },
  Alerts: { HM: "managerAlertsJson" },
  Inbox: { TH: "teamLeadInboxJson", HM: "managerInboxJson" },
  "Report Incident": reportLists,
  "Report Feedback": reportLists,
  Messages: { ST: "employeeMessagesJson", TH: "teamLeadMessagesJson", HM: "managerMessagesJson" },
};

export function getImagesByTabName(tab: RoleTab, roleCode: string, audience: Audience) {
  const name = contents[tab][roleOf(roleCode)];
  // The inner Record type hides that a role may be absent: "Alerts" with "TH" finds no name and
  // gives an empty list.
  return name ? screenshotLists[audience][name] : [];
}
