import { callRestWebService } from "./request";
import { currentUser } from "./user";

/** Logs a menu visit. Await it before navigating, or the request may be cancelled. */
export function writeVisit(menuId: string | number) {
  const { sessionId, userId } = currentUser();
  const sessionBean = { sessionId, user: { userId } };
  return callRestWebService("restAdminWsUrl", "saveSession", { sessionBean, menuId: String(menuId) });
}
