/*
 * Lists every picture of the help, the README and the manual: who signs in, with which browser
 * settings, and which scene leads to each file. The guide's jobs are derived from the client's own
 * screenshot lists, so a new step there needs only a scene here; the others are written out by
 * hand. A scene brings the page to the right state and returns the controls to be ringed, or an
 * empty list for none. The exported order matters, because all jobs share one demo.
 */
import type { BrowserContextOptions } from "@playwright/test";
import { type Audience, screenshotLists } from "../../client/frame/help/screenshot-lists";
import type { Step } from "../../client/frame/help/steps";
import { alertScenes } from "./scenes/alerts";
import { dashboardScenes } from "./scenes/dashboard";
import { inboxScenes } from "./scenes/inbox";
import { messageScenes } from "./scenes/messages";
import { reportScenes } from "./scenes/report";
import { button, type Scene, visit } from "./scenes/scene";

/** Pictures that one person takes in one sitting. */
export interface Job {
  /**
   * Words on the command line are matched against this, and it also names the last screen of a
   * failed job.
   */
  name: string;
  login: string;
  /**
   * Overrides the usual window and settings for this job.
   */
  browser?: BrowserContextOptions;
  /** Each file, from the root of the repository, with its scene. */
  pictures: [file: string, scene: Scene][];
}

/**
 * The type demands a scene for every step, so a step without one fails the type check.
 */
const scenes: Record<Step, Scene> = {
  ...dashboardScenes,
  ...alertScenes,
  ...inboxScenes,
  ...reportScenes,
  ...messageScenes,
};

/** By the start of a list's name. */
const logins: Record<Audience, Record<string, string>> = {
  member: { manager: "manager", teamLead: "teamlead", employee: "reporter" },
  stakeholder: { manager: "stakeholder.manager", teamLead: "stakeholder.lead", employee: "stakeholder" },
};

/**
 * A list whose name starts with teamLead is taken as teamlead for members and as stakeholder.lead
 * for stakeholders. Lists count as the same only if both sets hold the very same array; an equal
 * copy would be taken twice.
 */
const guideJobs = (audience: Audience): Job[] =>
  Object.entries(screenshotLists[audience])
    // A list that is the same in both sets is taken once.
    .filter(([, list]) => audience === "member" || !Object.values(screenshotLists.member).includes(list))
    .map(([name, list]) => ({
      name: `${audience}/${name}`,
      login: Object.entries(logins[audience]).find(([role]) => name.startsWith(role))?.[1] ?? "",
      pictures: list.map(({ path, step }) => [`client/public/${path}`, scenes[step]]),
    }));

/**
 * Runs the scenes in order on one stage and drops the controls they return, so the picture has no
 * ring. The order counts where a scene builds on what the one before left on the screen.
 */
const unmarked =
  (...steps: Scene[]): Scene =>
  async (stage) => {
    for (const step of steps) await step(stage);
    return [];
  };

const opening = (name: string) => unmarked(({ page }) => visit(page, name));

const userMenuEntry =
  (id: string): Scene =>
  async ({ page }) => {
    // By keyboard, since the menu closes when the pointer leaves it.
    await page.locator(".right-menu").press("Enter");
    // The entry is returned, not clicked: the menu stays open with the ring around it.
    return page.locator(`#userMenu #${id}`);
  };

const documentJobs: Job[] = [
  {
    name: "readme/desk",
    login: "manager",
    browser: { viewport: { width: 1280, height: 800 } },
    pictures: [
      ["docs/dashboard.png", unmarked(scenes.dashboardMenu)],
      ["docs/case-inbox.png", unmarked(scenes.inboxMenu)],
    ],
  },
  {
    name: "readme/phone",
    login: "reporter",
    browser: { viewport: { width: 360, height: 740 }, deviceScaleFactor: 2, isMobile: true, hasTouch: true },
    pictures: [
      [
        "docs/report-phone.png",
        unmarked(scenes.type, scenes.lists, scenes.details, async ({ page }) => {
          // Without a marked control nothing else scrolls the page, and filling in the report may
          // have left it further down.
          await page.evaluate(() => scrollTo(0, 0));
          return [];
        }),
      ],
    ],
  },
  {
    name: "manual/administrator",
    login: "admin",
    pictures: [
      ["docs/manual/user-menu.png", userMenuEntry("admin")],
      ["docs/manual/categories.png", opening("category")],
      ["docs/manual/invite-codes.png", opening("manageInviteCode")],
      [
        "docs/manual/roles.png",
        async ({ page }) => {
          await visit(page, "manageRole");
          await page.getByLabel("Select Client").selectOption({ label: "Norvale Stakeholder" });
          // Roles load after the client is chosen; this row shows that the table is filled.
          await page.locator("tbody").getByText("Team Lead").waitFor();
          return [];
        },
      ],
      [
        "docs/manual/users.png",
        async ({ page }) => {
          // Goes through the menu and waits for the network to fall quiet, then marks the first
          // button whose name starts with Add.
          await page.locator(".right-menu").press("Enter");
          await page.locator("#userMenu #admin").click();
          await page.waitForURL("**/pages/poi", { waitUntil: "networkidle" });
          return button(page, /^Add/).first();
        },
      ],
    ],
  },
];

/** Reports that a job sends show in the inboxes, so those jobs come last. */
const sendsReports = ({ name }: Job) => Number(/Report|Messages/.test(name));

/**
 * Sorting is stable: within the two groups the jobs keep the order given here, documents before
 * guides.
 */
export const jobs = [...documentJobs, ...guideJobs("member"), ...guideJobs("stakeholder")].toSorted(
  (a, b) => sendsReports(a) - sendsReports(b),
);
