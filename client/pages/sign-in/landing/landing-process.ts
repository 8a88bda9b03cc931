import type { Answer } from "../../../../contract/subjects";
import { tracked } from "../../../common/analytics";
import { takeLinkedPage } from "../../../common/navigation/linked-page";
import type { MenuEntry, Project } from "../../../common/navigation/menus";
import { topPage } from "../../../common/navigation/top-page";
import { writeVisit } from "../../../common/navigation/visit";
import { getMessageNetwokErrorCommon } from "../../../common/phone/network";
import { accepted, callRestWebService } from "../../../common/request";
import { isLeaving, leaveFor } from "../../../common/screen/busy";
import {
  dialogBoxErrorDisplayLoginCommon,
  leave,
  showDialog,
  showLostNetwork,
} from "../../../common/screen/dialogs";
import { enterCompany } from "../../../common/signed-in/company";
import { currentUser, ownProjectsRequest } from "../../../common/signed-in/user";
import { session } from "../../../common/stores";
import { text } from "../../../common/texts/labels";
import { answeredConcern, repliedConcern, threadKey } from "../../../common/typed/drafts";

export type Module = NonNullable<Answer<"restAdminWsUrl", "loadManagers">["managers"]>[number];
/** Modules that can be chosen where there is a choice. */
export const isOffered = ({ managerCode }: Module) => ["ORVIX", "DRUMO", "TAVREL"].includes(managerCode);

/** A reporter starts in the first menu entry of these modules; everybody else on the dashboard. */
const withFirstEntry = ["ORVIX", "DRUMO", "Voxtrel", "THRUMWELL"];

/** The name in the session's language, by language id. The fields' own names mislead. */
const nameFields: Record<string, keyof MenuEntry> = {
  "5": "menuNameJaPa",
  "7": "menuNameDr",
  "8": "menuNameEs",
  "11": "menuNameNl",
  "14": "menuNameFr",
  "24": "menuNameSp",
  "27": "menuNameDa",
  "28": "menuNameNb",
};

/** Thrown after its message has been shown. */
export class LandingStopped extends Error {}

/** Says why the request has failed, or `failure` in place of it. */
const orStay = <Answer extends object>(request: Promise<Answer>, failure?: string) =>
  request.catch((error) => {
    dialogBoxErrorDisplayLoginCommon(failure ?? getMessageNetwokErrorCommon(error), "stay");
    throw new LandingStopped();
  });

export async function loadModules(): Promise<Module[] | null> {
  const { userId } = currentUser();
  const request = callRestWebService("restAdminWsUrl", "loadManagers", { userId, clientId: "-1", mode: 2 });
  const { managers } = await orStay(tracked("loadManager", request));
  session.write("managerList", managers ?? null);
  return managers ?? null;
}

export async function loadProjects(failure?: string): Promise<Project[]> {
  const request = callRestWebService("restAdminWsUrl", "loadProjects", ownProjectsRequest());
  const { projects = [] } = await orStay(tracked("loadProject", request), failure);
  const { projectId } = currentUser();
  const own = { projectId, projectName: text("landing_defaultProject", "Default Project") };
  const list = projects.length > 0 ? projects : [own];
  session.write("projectList", list);
  enterCompany(list);
  return list;
}

export async function loadSupervisorAndClients() {
  const { userId, clientId } = currentUser();
  await orStay(callRestWebService("restAdminWsUrl", "isSupervisor", { userId, clientId }));
  const request = callRestWebService("restAdminWsUrl", "loadClients", {});
  const { clients = [] } = await orStay(tracked("loadClient", request));
  session.write("clientList", clients);
  return clients;
}

async function storeProjectGroup() {
  const projectId = Number(session.get("sessionProjectId"));
  const request = callRestWebService("restAdminWsUrl", "loadProjectGroups", { projectId });
  const answer = await request.catch((error) => showLostNetwork("stay", error));
  const group = answer && accepted(answer) ? answer.projects?.[0] : undefined;
  if (!group) return;
  session.set("sessionProjectGroupId", group.projectGroupId);
  session.set("sessionGeoHTMLPageName", group.htmlName);
}

function localized(entries: MenuEntry[]): MenuEntry[] {
  const field = nameFields[session.get("sessionLanguageId") ?? ""];
  return field ? entries.map((entry) => ({ ...entry, menuName: entry[field] as string })) : entries;
}

function storeMenus(parents: MenuEntry[], children: MenuEntry[]) {
  const { adminFlag, clientId } = currentUser();
  const folder = [clientId, session.get("sessionProjectId"), session.get("sessionProjectGroupId")].join("_");
  session.write("ADMINPARENT_MENULIST", parents);
  session.write("ADMINCHILD_MENULIST", children);
  session.set("sessionIsAdmin", adminFlag);
  session.set("tavrelImagePath", `${session.get("rootUrl")}resources/images/client${folder}`);
}

/** Whoever has no active role gets neither modules nor menus. */
export const showNoPermission = () =>
  void showDialog({
    id: "account-modal",
    message: text("landing_noPermission", "Permission Denied, Please contact administrator"),
    persistent: true,
  });

/** Whoever had to sign in again comes back to the reply that was begun. */
function pageOfReply() {
  const concern = repliedConcern();
  if (!concern) return undefined;
  session.set(threadKey, concern);
  return "messages";
}

interface Landing {
  /** Another tab of a browser where somebody is signed in: it goes to the page that it was opened for. */
  goesOn?: boolean;
  /** Which entry counts as the first visit. */
  firstVisit?: (parents: MenuEntry[]) => MenuEntry | undefined;
}

/** Stores the menus of a module and opens the first screen. */
export async function enterModule(
  { managerId, managerName }: Pick<Module, "managerId" | "managerName">,
  landing: Landing,
) {
  session.set("managerId", managerId);
  session.set("managerName", managerName);
  const { userId, adminFlag, userTypeCode } = currentUser();
  const menus = callRestWebService("restAdminWsUrl", "loadMenus", { userId, managerId, isAdmin: adminFlag });
  // The dashboard and its map read the project group: it is stored before the first screen opens.
  const [{ parentMenuList, childMenuList = [] }] = await Promise.all([
    orStay(tracked("loadMenu", menus)),
    storeProjectGroup(),
  ]);
  if (!parentMenuList) return location.assign(topPage("index"));
  const parents = localized(parentMenuList);
  storeMenus(parents, localized(childMenuList));
  const [first] = parents;
  if (!first) return showNoPermission();
  const visited = landing.firstVisit?.(parents) ?? first;
  session.set("menuId", visited.menuId);
  session.set("menuName", visited.menuName);
  await writeVisit(visited.menuId);
  session.set("toolTipShowFlag", "true");
  session.set("toolTipShowFlagOnAdminView", "true");
  session.set("isFirstScreen", true);
  const isReporter = userTypeCode === "ST";
  const startsWithEntry = isReporter && withFirstEntry.includes(managerName);
  // A folder has no page of its own.
  const inFirst = childMenuList.find(({ parentMenuId }) => parentMenuId === first.menuId);
  const firstPage = parents.find(({ pageName }) => pageName) ?? inFirst;
  const answered = answeredConcern();
  const linked = takeLinkedPage(landing.goesOn) ?? (answered && `inbox?concern=${answered}`);
  const page = ((landing.goesOn || !isReporter) && linked) || pageOfReply();
  leaveFor(
    topPage(`pages/${page ?? (startsWithEntry ? firstPage?.pageName : "thrumwell")}`),
    landing.goesOn ? "replace" : "assign",
  );
}

/** Enters where there is nothing to choose; false where there is. */
export async function enterOnly(modules: Module[], landing: Landing, failure?: string) {
  const [only, ...others] = modules;
  if (!only || others.length > 0) return false;
  const { length } = await loadProjects(failure);
  session.set("pLength", length);
  if (length === 1) await enterModule(only, landing);
  return length === 1;
}

/** Chooses module and project by itself, stores what every later screen reads, and opens the first one. */
export async function initLandingProcess(landing: Landing = {}) {
  const failure = text(
    "landing_projectsFailed",
    "Your session has timed out OR Something went wrong please login again",
  );
  try {
    const modules = await loadModules();
    if (!modules || (await enterOnly(modules, landing, failure))) return;
    const chosen = modules.find(isOffered);
    if (!chosen) return showNoPermission();
    await loadSupervisorAndClients();
    await loadProjects(failure);
    await enterModule(chosen, landing);
  } catch (error) {
    if (!(error instanceof LandingStopped)) throw error;
  }
}

/** A page on which a password was chosen has done its work: where the landing breaks down, the entry page tries again. */
export async function landAfterPassword() {
  await initLandingProcess();
  if (!isLeaving()) await leave();
}
