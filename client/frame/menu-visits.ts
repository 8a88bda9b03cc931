import { writeVisit } from "../common/navigation/visit";
import { detectIos } from "../common/phone";
import { checkConnectionCommon, noAnswer } from "../common/phone/network";
import { leaveFor, whileBusy } from "../common/screen/busy";
import { dialogBoxErrorDisplayLoginCommon, showLostNetwork } from "../common/screen/dialogs";
import { createSignal } from "../common/signal";
import { logout } from "../common/signed-in/sign-out";
import { isApplication, session } from "../common/stores";

export interface Visit {
  id: string | number;
  name: string;
  page: string;
  /** Of a second-level entry; `id` is then that of the entry that holds it. */
  childId?: string | number;
}

const marked = createSignal();
/** Fires when the active menu entry changes. */
export const onActiveEntry = marked.subscribe;

/** Makes an entry the active one, on this page and on those that follow. What is absent is stored as "undefined". */
export function activeSelectedLI({ id, name, page, childId }: Partial<Visit>) {
  session.set("menuId", id);
  session.set("menuName", name);
  session.set("pageName", page);
  session.set("childMenuId", childId);
  marked.emit();
}

export const activeEntry = () => `${session.get("menuId")}/${session.get("childMenuId")}`;

/** The name of the active entry; none on a page opened by its address. */
export const activeName = () => {
  const name = session.get("menuName");
  return name === "undefined" ? null : name;
};

export function isActive({ id, childId }: Pick<Visit, "id" | "childId">): boolean {
  return session.get("menuId") === String(id) && (!childId || session.get("childMenuId") === String(childId));
}

/**
 * Writes the visit to the service's session log, where it is before the next page asks for anything. False when the page
 * must stay: without a network, and in the application, which could not get back from a page that did not load.
 */
export async function saveSessionLog(visit: Visit): Promise<boolean> {
  if (!checkConnectionCommon()) {
    showLostNetwork("stay");
    return false;
  }
  const isAnswered = await whileBusy(() => writeVisit(visit.id));
  if (!isAnswered && isApplication) {
    dialogBoxErrorDisplayLoginCommon(noAnswer(), "stay");
    return false;
  }
  if (isAnswered || detectIos()) activeSelectedLI(visit);
  return true;
}

/** Follows a menu entry: the visit first, then the page. */
export async function openEntry(visit: Visit) {
  if (visit.page.includes("index")) return logout();
  if (await saveSessionLog(visit)) leaveFor(visit.page);
}
