import { callRestWebService } from "./request";
import { currentUser } from "./user";

/** Writes a menu visit to the service's session log. Whoever opens a page awaits it, so that it is there first. */
export function writeVisit(menuId: string | number) {
  const { sessionId, userId } = currentUser();
  const sessionBean = { sessionId, user: { userId } };
  return callRestWebService("restAdminWsUrl", "saveSession", { sessionBean, menuId: String(menuId) });
}
