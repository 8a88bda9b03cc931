import type { FastifyInstance } from "fastify";
import { serviceRoots, servicesPath } from "../../contract/roots";

const administration = `/${servicesPath}${serviceRoots.restAdminWsUrl}`;

/**
 * Calls endpoints as a browser of its own, which keeps the cookie of whoever signs in there.
 * Takes the name of an endpoint of the administration, or a whole path.
 */
export function openBrowser(app: FastifyInstance) {
  let cookie = "";
  return async (endpoint: string, payload: Record<string, unknown>) => {
    const answer = await app.inject({
      method: "POST",
      url: endpoint.startsWith("/") ? endpoint : administration + endpoint,
      headers: { cookie, "content-type": "application/json" },
      payload,
    });
    const set = answer.headers["set-cookie"]?.toString();
    if (set) cookie = set.split(";")[0] ?? "";
    return answer.json();
  };
}
