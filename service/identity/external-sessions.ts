import { setTimeout } from "node:timers/promises";
import { and, eq, exists, isNull, lt, notExists, or, sql } from "drizzle-orm";
import type { FastifyBaseLogger } from "fastify";
import type { Config } from "../core/config";
import type { Db } from "../core/database";
import { hashSecret } from "../core/secrets";
import { externalSession } from "../tables/identity";
import { loginSession } from "../tables/sign-in";
import { openSealed, seal } from "./stored-secrets";
import type { AskIdentity, IdentityAnswer } from "./tokens";

/** How long a request waits for an answer of the identity server. */
const patienceSeconds = 5;
/** Both together must end before the page gives a sign-out up. */
const logoutSeconds = 3;

const inSeconds = (seconds: number) => sql`now() + make_interval(secs => ${seconds})`;
const isOf = (tokenHash: string) => eq(externalSession.tokenHash, tokenHash);
const isDue = lt(externalSession.renewAt, sql`now()`);

const noAnswer = ({ message, cause }: Error & { cause?: { code?: string } }): IdentityAnswer => ({
  error: cause?.code ?? message,
});

interface Options {
  db: Db;
  config: Config;
  ask: AskIdentity;
  log: FastifyBaseLogger;
}

/**
 * The sessions of another identity server that stand behind ours. Each is renewed at the first request after its access
 * token has run out, once for all requests and processes; where the identity server refuses, ours ends too.
 */
export class ExternalSessions {
  private isDown = false;
  private readonly running = new Map<string, Promise<boolean>>();
  constructor(private readonly options: Options) {}

  /** Stores the refresh token of a sign-in. No page gets it. */
  async add(realm: string, { access_token, refresh_token, expires_in = 60 }: IdentityAnswer) {
    if (!access_token || !refresh_token) return;
    const { db } = this.options;
    await db.insert(externalSession).values({
      tokenHash: hashSecret(access_token),
      realm,
      refreshToken: await seal(db, refresh_token),
      tokenSeconds: expires_in,
      renewAt: inSeconds(expires_in),
      confirmedAt: sql`now()`,
    });
  }

  /** Whether the session behind this access token goes on. */
  goesOn(tokenHash: string): Promise<boolean> {
    const running = this.running.get(tokenHash);
    if (running) return running;
    const started = this.renewOnce(tokenHash).finally(() => this.running.delete(tokenHash));
    this.running.set(tokenHash, started);
    return started;
  }

  private async renewOnce(tokenHash: string): Promise<boolean> {
    const { db } = this.options;
    const isFree = or(isNull(externalSession.askedUntil), lt(externalSession.askedUntil, sql`now()`));
    for (;;) {
      const [claimed] = await db
        .update(externalSession)
        .set({ askedUntil: inSeconds(2 * patienceSeconds) })
        .where(and(isOf(tokenHash), isDue, isFree))
        .returning();
      if (claimed) return this.renew(claimed);
      const [found] = await db
        .select({ isDue: sql<boolean>`${isDue}` })
        .from(externalSession)
        .where(isOf(tokenHash));
      if (!found?.isDue) return found !== undefined;
      // Another process is asking.
      await setTimeout(50);
    }
  }

  private async renew(session: typeof externalSession.$inferSelect): Promise<boolean> {
    const { db, ask, log } = this.options;
    const { tokenHash, realm, tokenSeconds } = session;
    const refresh_token = await openSealed(db, session.refreshToken);
    const fields = { grant_type: "refresh_token", refresh_token };
    const answer = await ask(realm, "token", fields, patienceSeconds).catch(noAnswer);
    const isDown = !answer.access_token && answer.error !== "invalid_grant";
    // Once for an outage: it concerns everybody who is signed in.
    if (isDown !== this.isDown)
      log.error(
        { realm, error: answer.error },
        isDown ? "No session can be renewed" : "Sessions are renewed again",
      );
    this.isDown = isDown;
    if (isDown) return this.goOnWithout(session);
    if (!answer.access_token) return this.close(tokenHash);
    const lifetime = answer.expires_in ?? tokenSeconds;
    const renewed = await db
      .update(externalSession)
      .set({
        refreshToken: await seal(db, answer.refresh_token ?? refresh_token),
        tokenSeconds: lifetime,
        renewAt: inSeconds(lifetime),
        confirmedAt: sql`now()`,
        askedUntil: null,
      })
      .where(isOf(tokenHash))
      .returning({ tokenHash: externalSession.tokenHash });
    return renewed.length > 0;
  }

  /** While the identity server is down, who is in stays in for a while. It is asked again after a token's life. */
  private async goOnWithout({ tokenHash, tokenSeconds }: typeof externalSession.$inferSelect) {
    const { db, config } = this.options;
    const longest = tokenSeconds + config.identityOutageMinutes * 60;
    const extended = await db
      .update(externalSession)
      .set({ renewAt: inSeconds(tokenSeconds), askedUntil: null })
      .where(and(isOf(tokenHash), sql`${externalSession.confirmedAt} > ${inSeconds(-longest)}`))
      .returning({ tokenHash: externalSession.tokenHash });
    return extended.length > 0 || this.close(tokenHash);
  }

  private async close(tokenHash: string): Promise<false> {
    const { db } = this.options;
    await db
      .update(loginSession)
      .set({ closedAt: new Date() })
      .where(and(eq(loginSession.tokenHash, tokenHash), isNull(loginSession.closedAt)));
    await db.delete(externalSession).where(isOf(tokenHash));
    return false;
  }

  /** After a sign-out here: the identity server would let the next person at this browser in without a password. */
  async end(sessionId: number) {
    const { db } = this.options;
    const own = db
      .select({ id: loginSession.id })
      .from(loginSession)
      .where(and(eq(loginSession.id, sessionId), eq(loginSession.tokenHash, externalSession.tokenHash)));
    const [ended] = await db.delete(externalSession).where(exists(own)).returning();
    if (!ended) return;
    await this.leave(ended.realm, { refresh_token: await openSealed(db, ended.refreshToken) });
  }

  /** Ends a session there. */
  async leave(realm: string, { refresh_token = "" }: IdentityAnswer) {
    const { ask, log } = this.options;
    const { error } = await ask(realm, "logout", { refresh_token }, logoutSeconds).catch(noAnswer);
    if (error) log.error({ realm, error }, "The identity server ended no session");
  }
}

/** Whether the identity server will tell later if this session goes on. */
export const isRenewable = async (db: Db, tokenHash: string) =>
  (await db.select({ realm: externalSession.realm }).from(externalSession).where(isOf(tokenHash))).length > 0;

/** Deletes the refresh tokens that no open session needs. A sign-in opens its session a moment after its token. */
export async function deleteUnusedRefreshTokens(db: Db) {
  const open = db
    .select({ id: loginSession.id })
    .from(loginSession)
    .where(
      and(
        eq(loginSession.tokenHash, externalSession.tokenHash),
        isNull(loginSession.closedAt),
        sql`${loginSession.expiresAt} > now()`,
        sql`coalesce(${loginSession.idleUntil} > now(), true)`,
      ),
    );
  await db
    .delete(externalSession)
    .where(and(notExists(open), sql`${externalSession.confirmedAt} < now() - interval '1 hour'`));
}
