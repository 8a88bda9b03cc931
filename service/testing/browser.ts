import type { FastifyInstance } from "fastify";
import { endpointPath } from "../../contract/roots";

const administration = endpointPath("restAdminWsUrl");

/**
 * Calls endpoints as a browser of its own, which has the cookies of whoever signs in there.
 * Takes the name of an endpoint of the administration, or a whole path.
 */
export function openBrowser(app: FastifyInstance, remoteAddress?: string, sent = {}) {
  const cookies = new Map<string, string>();
  return async (endpoint: string, payload: Record<string, unknown>) => {
    const answer = await app.inject({
      method: "POST",
      url: endpoint.startsWith("/") ? endpoint : administration + endpoint,
      headers: { cookie: [...cookies.values()].join("; "), "content-type": "application/json", ...sent },
      payload,
      remoteAddress,
    });
    for (const set of [answer.headers["set-cookie"] ?? []].flat())
      cookies.set(set.split("=")[0] ?? "", set.split(";")[0] ?? "");
    return answer.json();
  };
}
