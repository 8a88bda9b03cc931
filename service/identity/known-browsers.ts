/*
 * Gives a browser a lasting random secret in a cookie and stores its hash beside the account that
 * signed in.
 */
import { randomBytes } from "node:crypto";
import type { FastifyReply, FastifyRequest } from "fastify";
import type { Config } from "../core/config";
import { readCookie, setCookie } from "../core/cookies";
import type { Db } from "../core/database";
import { hashSecret } from "../core/hash";
import { knownBrowser } from "../tables/sign-in";

const cookie = "voxtrel_browser";

/** Identifies the browser only, not who signed in there. */
export const browserOf = (request: FastifyRequest) => readCookie(request, cookie);

/** Call it after a successful sign-in by password. */
export async function rememberBrowser(
  db: Db,
  config: Config,
  request: FastifyRequest,
  reply: FastifyReply,
  accountId: number,
) {
  // A browser that has a secret keeps it, so several accounts may share one. A conflicting row is
  // left as it is, while the cookie is sent anew each time.
  const secret = browserOf(request) ?? randomBytes(16).toString("base64url");
  await db
    .insert(knownBrowser)
    .values({ accountId, secretHash: hashSecret(secret) })
    .onConflictDoNothing();
  setCookie(reply, config, cookie, secret, 365 * 24 * 3600);
}
