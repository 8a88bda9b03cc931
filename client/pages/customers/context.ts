/*
 * Gives the request context in two forms: contextAsNumbers converts the project id, contextAsTexts
 * the client and user ids.
 */
import { requestContext } from "../../common/user";

export function contextAsNumbers() {
  const { clientId, userId, projectId } = requestContext();
  return { clientId, userId, projectId: Number(projectId) };
}

export function contextAsTexts() {
  const { clientId, userId, projectId } = requestContext();
  return { clientId: String(clientId), userId: String(userId), projectId };
}
