import { requestContext } from "../../common/user";

/** The requests of these lists carry every id as text. */
export function listContext() {
  const { userId, clientId, ...texts } = requestContext();
  return { clientId: String(clientId), userId: String(userId), ...texts };
}
