/*
 * Pairs picture files with the steps that they illustrate, in one set of lists for each audience.
 * The step arrays give the order, and list joins them by index to file names, most of them built
 * by range. Both sets have the same list names, so a caller can choose the audience and the list
 * independently. All of it is built once, when the module loads.
 */
import type { Step } from "./steps";

export interface Screenshot {
  /** Below the application's web root. */
  path: string;
  step: Step;
}

/** The size of every picture, in pixels. */
export const screenshotSize = { width: 1080, height: 675 };

/** One name for each number, which stands in place of "#". */
const range = (name: string, first: number, last: number) =>
  Array.from({ length: last - first + 1 }, (_, i) => name.replace("#", String(first + i)));

/**
 * The steps decide the length, and names must have an entry for each: a missing one yields
 * "undefined.png", and a surplus one is dropped. For the shared dashboard, index 1 pairs
 * "img/user_guide/TeamLead/Dashboard 2.png" with "period".
 */
const list = (folder: string, names: string[], steps: Step[]): Screenshot[] =>
  steps.map((step, i) => ({ path: `img/user_guide/${folder}/${names[i]}.png`, step }));

/**
 * Keeps the order and leaves the given array as it was. Taking "search" and "exportCase" from the
 * nine inbox steps leaves seven, so picture 3 then belongs to "junk".
 */
const without = (steps: Step[], ...left: Step[]) => steps.filter((step) => !left.includes(step));

/**
 * The order must follow the picture numbers. A step inserted in the middle pairs every later
 * picture with the wrong text.
 */
const dashboard: Step[] = ["dashboardMenu", "period", "filter", "enlarge", "download"];
const alerts: Step[] = [
  "alertsMenu",
  "addAlert",
  "alertDays",
  "alertCompany",
  "alertText",
  "saveAlert",
  "editAlert",
  "deactivateAlert",
];
const inbox: Step[] = [
  "inboxMenu",
  "statuses",
  "search",
  "junk",
  "openCase",
  "ask",
  "respond",
  "close",
  "exportCase",
];
/**
 * Unlike feedback, this has no menu step. The team lead's list puts "reportMenu" in front, and
 * adds "sent" at the end, which makes eight.
 */
const report: Step[] = ["type", "anonymity", "lists", "details", "attach", "send"];
const feedback: Step[] = ["feedbackMenu", "category", "location", "details", "attach", "send"];
const messages: Step[] = ["messagesMenu", "unread", "reply", "escalate", "remove"];
const managerMessages = without(messages, "escalate", "remove");

/**
 * Both sets hold these same array objects, so changing one in place would show for both audiences.
 */
const inBothSets = {
  teamLeadDashboardJson: list("TeamLead", range("Dashboard #", 1, 5), dashboard),
  teamLeadInboxJson: list("TeamLead", range("Inbox #", 1, 9), inbox),
  teamLeadMessagesJson: list("TeamLead/non_shareholder", range("Team-Lead_#-Message", 1, 5), messages),
};

// The irregular file names are published addresses: do not tidy them.
const member = {
  ...inBothSets,
  managerDashboardJson: list(
    "Manager/non_shareholder/Dashboard",
    range("Manager_#-Dashboard", 1, 5),
    dashboard,
  ),
  managerAlertsJson: list(
    "Manager/non_shareholder/Alert",
    [...range("Manager_#-Alerts", 1, 5), ...range("Manager_#-Alert", 6, 8)],
    alerts,
  ),
  managerInboxJson: list(
    "Manager/non_shareholder/Inbox",
    [...range("Manager_#-Inbox", 1, 3), ...range("Manager_#-inbox", 4, 9)],
    inbox,
  ),
  managerReportIncidentJson: list(
    "Manager/non_shareholder/reportincident",
    ["Manager_1-Feedback-report", ...range("Manager_#-Feedback-Report", 2, 6)],
    report,
  ),
  managerMessagesJson: list(
    "Manager/non_shareholder/message",
    range("Manager_#-message", 1, 3),
    managerMessages,
  ),
  teamLeadReportIncidentJson: list(
    "TeamLead",
    ["1", "1.1", ...range("#", 2, 7)].map((n) => `Team-Lead_Report-Incident${n}`),
    ["reportMenu", ...report, "sent"],
  ),
  employeeReportIncidentJson: list(
    "Employee/non_shareholder/reportincident",
    ["1.", "1.1", "2.", "3.", "5.", "6."].map((n) => `Employee_${n}Feed-back-report`),
    report,
  ),
  employeeMessagesJson: list(
    "Employee/non_shareholder/messages",
    ["1-message", "2-Message", "3-Messaage", "4-Messaage", "5-Message"].map((name) => `Employee_${name}`),
    messages,
  ),
};

export type ListName = keyof typeof member;

/**
 * The Record type makes a list added to member a compile error here until this set has it too.
 */
const stakeholder: Record<ListName, Screenshot[]> = {
  ...inBothSets,
  managerDashboardJson: list("Manager", range("#-Dashboard", 1, 4), without(dashboard, "enlarge")),
  managerAlertsJson: list("Manager", [...range("# Alerts", 1, 5), ...range("# Alert", 6, 8)], alerts),
  managerInboxJson: list("Manager", range("#-Inbox", 1, 7), without(inbox, "search", "exportCase")),
  managerReportIncidentJson: list("Manager", range("# Feedback Report", 1, 6), feedback),
  managerMessagesJson: list("Manager", range("Manager_message#", 1, 3), managerMessages),
  teamLeadReportIncidentJson: list("TeamLead", range("Report Incident #", 1, 7), [...feedback, "sent"]),
  employeeReportIncidentJson: list("Employee", range("#-Feed-back-report", 1, 6), feedback),
  employeeMessagesJson: list("Employee", range("#-Message", 1, 5), messages),
};

export const screenshotLists = { member, stakeholder };
export type Audience = keyof typeof screenshotLists;
