import { randomBytes } from "node:crypto";
import { asc, isNotNull } from "drizzle-orm";
import type { FastifyInstance, FastifyRequest } from "fastify";
import type { Config } from "../../core/config";
import { readCookie } from "../../core/cookies";
import type { Db } from "../../core/database";
import { escapeMarkup } from "../../core/text";
import { account } from "../../tables/people";
import { sendPage } from "./page";

const cookieName = "social_network";
const setCookie = (value: string) => `${cookieName}=${value}; Path=/social-network/; HttpOnly; SameSite=Lax`;

/** The operations of the network's client library that pages use, for one account or for nobody. */
const library = (signedIn?: { token: string; email: string }) => `
const account = ${JSON.stringify(signedIn ?? null).replaceAll("<", "\\u003c")};
window.FB = {
  init() {},
  getLoginStatus(tell) {
    tell(account ? { status: "connected", authResponse: { accessToken: account.token } } : { status: "unknown" });
  },
  api(path, fields, tell) { tell({ email: account.email }); },
  logout(tell) { fetch("/social-network/forget").then(() => tell?.()); },
};
window.fbAsyncInit?.();`;

/** Stands in for the social network: its login dialog, its client library, and what it tells about a token. */
export function addSocialNetwork(app: FastifyInstance, { deployment, publicUrl }: Config, db: Db) {
  const owners = new Map<string, string>();
  const signedIn = (request: FastifyRequest) => {
    const token = readCookie(request, cookieName) ?? "";
    const email = owners.get(token);
    return email ? { token, email } : undefined;
  };
  const script = "text/javascript; charset=utf-8";

  app.get("/social-network/library.js", (request, reply) =>
    reply
      .type(script)
      .header("Cache-Control", "no-store")
      .send(library(signedIn(request))),
  );
  app.get("/social-network/dialog", async (_request, reply) => {
    const people = await db
      .select({ email: account.emailId, name: account.userName })
      .from(account)
      .where(isNotNull(account.emailId))
      .orderBy(asc(account.id))
      .limit(50);
    const list = [...people, { email: "stranger@example.org", name: "Somebody without an account" }]
      .map(
        ({ email, name }) =>
          `<li>${escapeMarkup(name)} <a href="choose?email=${encodeURIComponent(email ?? "")}">${escapeMarkup(email ?? "")}</a></li>`,
      )
      .join("");
    const about = "Stands in for the network's own sign-in. Choose who you are there.";
    return sendPage(reply, "Social network", about, `<ul>${list}</ul>`);
  });
  app.get<{ Querystring: { email?: string } }>("/social-network/choose", (request, reply) => {
    const token = randomBytes(12).toString("hex");
    owners.set(token, request.query.email ?? "");
    return reply
      .header("Set-Cookie", setCookie(token))
      .redirect(`${publicUrl}CVoxtrelApp/pages/FacebookRedirect`);
  });
  app.get("/social-network/forget", (_request, reply) =>
    reply.header("Set-Cookie", setCookie("")).code(204).send(),
  );
  app.get<{ Querystring: { access_token?: string } }>("/social-network/api/me", async ({ query }) => ({
    email: owners.get(query.access_token ?? ""),
  }));
  app.get("/social-network/api/app", async () => ({ id: deployment.social?.appId }));
}
