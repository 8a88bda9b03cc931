import { randomBytes } from "node:crypto";
import type { FastifyReply, FastifyRequest } from "fastify";
import { knownBrowser } from "../tables/sessions";
import { hashSecret } from "./caller";
import type { Config } from "./config";
import { readCookie, setCookie } from "./cookies";
import type { Db } from "./database";

const cookie = "voxtrel_browser";

/** The same for everybody who signs in there: it tells nobody who that was. */
export const browserOf = (request: FastifyRequest) => readCookie(request, cookie);

/** After a sign-in by password. */
export async function rememberBrowser(
  db: Db,
  config: Config,
  request: FastifyRequest,
  reply: FastifyReply,
  accountId: number,
) {
  const secret = browserOf(request) ?? randomBytes(16).toString("base64url");
  await db
    .insert(knownBrowser)
    .values({ accountId, secretHash: hashSecret(secret) })
    .onConflictDoNothing();
  setCookie(reply, config, cookie, secret, 365 * 24 * 3600);
}
