import { callRestWebService } from "../request";
import { currentUser } from "../signed-in/user";

/**
 * Logs a menu visit. Await it before navigating, or the request may be cancelled. A visit that could not be logged stops
 * nobody; this only tells whether the service has answered at all.
 */
export async function writeVisit(menuId: string | number): Promise<boolean> {
  const { sessionId, userId } = currentUser();
  const sessionBean = { sessionId, user: { userId } };
  const visit = { sessionBean, menuId: String(menuId) };
  return callRestWebService("restAdminWsUrl", "saveSession", visit).then(
    () => true,
    (error) => Boolean(error.reference),
  );
}
