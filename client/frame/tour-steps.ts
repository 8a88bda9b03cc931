type Step = [menuId: number, title: string, intro: string];

const dashboard: Step = [
  40,
  "Dashboard",
  "Welcome to the Quorvane Manager dashboard page. Check out all the menu options available to a Manager",
];
const alerts: Step = [384, "Alerts", "Setup alerts to inform employees of holidays or other events"];
const inbox: Step = [256, "Inbox", "Incidents raised by employees"];
const report: Step = [65, "Report Incident", "Click here to report a new incident or feedback"];
const messages: Step = [386, "Messages", "Click on Messages to manage your incidents"];
const welcome = "Welcome to the Quorvane Click here to report a new incident or feedback";

/** What the tour says about the side menu, by whom it guides. The ids are those of the service's menus. */
const lists = {
  adminView: [
    [
      3,
      "Administration",
      "Click on Administration to manage your organisation locations, departments and incident categories",
    ],
    [1, "User Setup", "Click on User Setup to manage your employee list"],
  ],
  manager: [dashboard, alerts, inbox, report, messages],
  managerAndAdmin: [dashboard, alerts, inbox, report, messages],
  teamLead: [
    [
      40,
      "Dashboard",
      " Welcome to the Quorvane Team Lead dashboard page. Check out all the menu options available to a Team Lead",
    ],
    inbox,
    report,
    messages,
  ],
  employee: [[65, "Report Incident", welcome], messages],
  stakeHolder: [[400, "Report Incident", welcome], messages],
  stakeHolderemployee: [[400, "Report Feedback", welcome], messages],
  stakeholderManager: [dashboard, alerts, inbox],
} satisfies Record<string, Step[]>;

export type TourList = keyof typeof lists;

/** Steps for the tour's player. An entry that the menu lacks has no anchor: its step stands in the middle. */
export const getSteps = (list: TourList) =>
  (lists[list] as Step[]).map(([menuId, title, description]) => ({
    element: document.getElementById(`menuHolder${menuId}`) ?? undefined,
    popover: { title, description, side: "right" as const },
  }));
