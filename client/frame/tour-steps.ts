/*
 * Builds the steps that the guided tour shows for each kind of menu. A step joins a menu entry's
 * number with two label pairs, a title and an intro, and steps that several roles share are
 * defined once and placed in their lists. getSteps takes a list by name, finds each entry in the
 * document by its number and turns the labels into sanitized text. Both happen at the time of the
 * call, so the menu has to be in the document before it.
 */
import { sanitizeHTML } from "../common/texts/escape";
import { type LabelKey, text } from "../common/texts/labels";

/**
 * The order matches the parameters of text(), because shown() spreads the pair into it.
 */
type Label = [key: LabelKey, english: string];
type Step = [menuId: number, title: Label, intro: Label];

const dashboardTitle: Label = ["menu_dashboard", "Dashboard"];
const reportTitle: Label = ["menu_incident_report", "Report Incident"];
const dashboard: Step = [
  40,
  dashboardTitle,
  [
    "tour_managerDashboard",
    "Welcome to the Quorvane Manager dashboard page. Check out all the menu options available to a Manager",
  ],
];
const alerts: Step = [
  384,
  ["menu_alerts", "Alerts"],
  ["tour_alerts", "Setup alerts to inform employees of holidays or other events"],
];
const inbox: Step = [256, ["menu_inbox", "Inbox"], ["tour_inbox", "Incidents raised by employees"]];
const report: Step = [65, reportTitle, ["tour_report", "Click here to report a new incident or feedback"]];
const messages: Step = [
  386,
  ["menu_messages", "Messages"],
  ["tour_messages", "Click on Messages to manage your incidents"],
];
/**
 * Greeting and report instruction in one, since the lists that use it begin with the report entry
 * and have no dashboard step.
 */
const welcome: Label = [
  "tour_welcome",
  "Welcome to the Quorvane Click here to report a new incident or feedback",
];

/** The tour's texts by role. The ids are those of the service's menus. */
const lists = {
  adminView: [
    [
      3,
      ["administration_title", "Administration"],
      [
        "tour_administration",
        "Click on Administration to manage your organisation locations, departments and incident categories",
      ],
    ],
    [
      1,
      ["default_userlist", "User Setup"],
      ["tour_users", "Click on User Setup to manage your employee list"],
    ],
  ],
  manager: [dashboard, alerts, inbox, report, messages],
  managerAndAdmin: [dashboard, alerts, inbox, report, messages],
  teamLead: [
    [
      40,
      dashboardTitle,
      [
        "tour_leadDashboard",
        " Welcome to the Quorvane Team Lead dashboard page. Check out all the menu options available to a Team Lead",
      ],
    ],
    inbox,
    report,
    messages,
  ],
  employee: [[65, reportTitle, welcome], messages],
  stakeHolder: [[400, reportTitle, welcome], messages],
  stakeHolderemployee: [[400, ["menu_stakeholder_feedback", "Report Feedback"], welcome], messages],
  stakeholderManager: [dashboard, alerts, inbox],
} satisfies Record<string, Step[]>;

/**
 * The table is checked with satisfies and not annotated, so its keys stay literal. A misspelt list
 * name in the rules of the tour is therefore a type error; a Record<string, Step[]> annotation
 * would let any string through.
 */
export type TourList = keyof typeof lists;

/** The tour library takes HTML. */
export const shown = (...label: Label) => sanitizeHTML(text(...label));

/**
 * Turns the null of a failed lookup into undefined, so a step without an entry has an undefined
 * element. Number 65 gives the id "menuHolder65".
 */
const entryOf = (menuId: number) => document.getElementById(`menuHolder${menuId}`) ?? undefined;

/** Steps for the tour's player. An entry that the menu lacks has no anchor: its step stands in the middle. */
export const getSteps = (list: TourList) =>
  (lists[list] as Step[]).map(([menuId, title, description]) => ({
    // Stakeholders have "Report Feedback" in place of "Report Incident".
    element: entryOf(menuId) ?? (menuId === 65 ? entryOf(400) : undefined),
    popover: { title: shown(...title), description: shown(...description), side: "right" as const },
  }));
