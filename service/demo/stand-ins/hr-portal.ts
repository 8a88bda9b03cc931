/*
 * Lets a demo user choose an account and arrive at the entry page as if sent by a portal. The list
 * page links to the open route, which signs a short-lived token for the chosen login name and
 * redirects with it.
 */
import { randomUUID } from "node:crypto";
import { asc } from "drizzle-orm";
import type { FastifyInstance } from "fastify";
import { SignJWT } from "jose";
import { type Config, entryPageOf } from "../../core/config";
import type { Db } from "../../core/database";
import { escapeMarkup } from "../../core/text";
import { account } from "../../tables/people";
import { sendPage } from "./page";

/** Stands in for the HR portal: it sends people over with a token, and gets them back. */
export function addHrPortal(app: FastifyInstance, config: Config, db: Db) {
  const { hrPortalKey = "" } = config;
  const entryPage = entryPageOf(config);

  app.get("/hr-portal/", async (_request, reply) => {
    const people = await db
      .select({ loginName: account.loginName, userName: account.userName })
      .from(account)
      .orderBy(asc(account.id))
      .limit(50);
    // The link is relative, so it leads to /hr-portal/open only because the list's own path ends
    // in a slash.
    const entry = (loginName: string, name: string) =>
      `<li><span>${escapeMarkup(name)} <small>${escapeMarkup(loginName)}</small></span>
<a href="open?person=${encodeURIComponent(loginName)}">Open Quorvane</a></li>`;
    // No demo account has the login name "unknown", so this entry shows what a person without one
    // meets.
    const list = [...people, { loginName: "unknown", userName: "Somebody without an account" }]
      .map(({ loginName, userName }) => entry(loginName, userName))
      .join("");
    const about = "Stands in for your HR portal. Choose who you are there.";
    const other = `<p>Or <a href="${entryPage}?realm=norvale&amp;region=emea">sign in with your password</a> from here.</p>`;
    return sendPage(reply, "HR portal", about, `<ul>${list}</ul>${other}`);
  });

  app.get<{ Querystring: { person?: string } }>("/hr-portal/open", async (request, reply) => {
    // The random id makes two tokens for the same person differ even within one second.
    const token = await new SignJWT({ region: "apac" })
      .setProtectedHeader({ alg: "HS256" })
      .setSubject(request.query.person ?? "")
      .setJti(randomUUID())
      .setIssuedAt()
      .setExpirationTime("5m")
      .sign(new TextEncoder().encode(hrPortalKey));
    return reply.redirect(`${entryPage}?Auth=${token}`);
  });
}
