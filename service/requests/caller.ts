import { and, eq, gt, isNull, or, sql } from "drizzle-orm";
import type { AnyPgColumn } from "drizzle-orm/pg-core";
import type { FastifyRequest } from "fastify";
import type { Debt } from "../../contract/endpoint";
import { batched } from "../core/batched";
import { readCookie } from "../core/cookies";
import type { Db } from "../core/database";
import { hashSecret } from "../core/hash";
import { inPlaceholder, prepared } from "../core/prepared";
import { lostSession } from "../core/refusal";
import type { VerifyToken } from "../identity/tokens";
import { client } from "../tables/clients";
import { accountMenu, accountRole, role } from "../tables/menus";
import { account, userType } from "../tables/people";
import { loginSession } from "../tables/sign-in";

/** The authenticated person, read from the session and never from the body. */
export interface Caller {
  userId: number;
  clientId: number;
  /** The person's own project. */
  projectId: number;
  loginName: string;
  userName: string;
  userTypeCode: "ST" | "TH" | "HM";
  isAdmin: boolean;
  isOperator: boolean;
  isStakeholder: boolean;
  /** An active role, or a menu entry granted to this person alone. */
  hasAnyRole: boolean;
  languageId: number;
  sessionId: number;
  /** In the order in which they are asked for. */
  debts: Debt[];
}

/** What decides which pages work for somebody. */
export type Rank = Pick<Caller, "userTypeCode" | "isAdmin">;

/** Team leads and managers, who answer what others report. */
export const isResponder = (caller: Pick<Rank, "userTypeCode">) => caller.userTypeCode !== "ST";

/** Refuses a page that was opened for one person after another tab signed somebody else in. */
export function assertSamePerson(caller: Caller, userId: number) {
  if (caller.userId !== userId) throw lostSession();
}

/** As `assertSamePerson`, for the pages that name their person by login name. */
export function assertSameLoginName(caller: Caller, loginName: string) {
  if (caller.loginName.toLowerCase() !== loginName.trim().toLowerCase()) throw lostSession();
}

const idleMinutes = 30;

/** When a browser that was left behind stops opening the messages, unless another request comes. */
export const idleEnd = () => new Date(Date.now() + idleMinutes * 60_000);

export const sessionCookie = "voxtrel_session";

/** The bearer token, if any. Pages without one send "null". */
export function bearerToken(request: FastifyRequest): string | undefined {
  const token = /^Bearer\s+(\S+)\s*$/i.exec(request.headers.authorization ?? "")?.[1];
  return token === "null" || token === "undefined" ? undefined : token;
}

/**
 * The session of a request, even one with debts. A bearer token decides alone: an expired one does not fall back
 * to the cookie.
 */
export async function findSession(
  db: Db,
  request: FastifyRequest,
  verify: VerifyToken,
): Promise<Caller | undefined> {
  const token = bearerToken(request);
  if (token) {
    const claims = await verify(token, request.headers.realm?.toString());
    return claims && callerOf(db, await sessionByToken(db, claims.tokenId));
  }
  const secret = readCookie(request, sessionCookie);
  return secret ? callerOf(db, await sessionByCookie(db, hashSecret(secret))) : undefined;
}

const hasAnyRole = sql<boolean>`(
  exists (select from ${accountRole} held join ${role} r on r.id = held.role_id and r.active
    where held.account_id = ${account.id})
  or exists (select from ${accountMenu} own where own.account_id = ${account.id} and own.granted))`;

const sessionBy = (column: AnyPgColumn) => {
  const sessions = prepared((db) =>
    db
      .select({
        key: column,
        userId: account.id,
        clientId: account.clientId,
        projectId: account.projectId,
        loginName: account.loginName,
        userName: account.userName,
        userTypeCode: userType.code,
        isAdmin: account.isAdmin,
        isOperator: account.isOperator,
        isStakeholder: account.isStakeholder,
        hasAnyRole,
        languageId: account.languageId,
        sessionId: loginSession.id,
        isIdling: sql<boolean>`coalesce(${loginSession.idleUntil} < now() + make_interval(mins => ${sql.raw(String(idleMinutes - 1))}), false)`,
        owes: {
          password: loginSession.owesPassword,
          code: loginSession.owesCode,
          questions: loginSession.owesQuestions,
        },
      })
      .from(loginSession)
      .innerJoin(account, eq(account.id, loginSession.accountId))
      .innerJoin(client, eq(client.id, account.clientId))
      .innerJoin(userType, eq(userType.id, account.userTypeId))
      .where(
        and(
          inPlaceholder(column, "keys"),
          isNull(loginSession.closedAt),
          gt(loginSession.expiresAt, sql`now()`),
          or(isNull(loginSession.idleUntil), gt(loginSession.idleUntil, sql`now()`)),
          eq(account.active, true),
          isNull(account.directoryRefusal),
          eq(client.active, true),
        ),
      ),
  );
  return batched((db, keys) => sessions(db).execute({ keys }));
};
const sessionByToken = sessionBy(loginSession.tokenId);
const sessionByCookie = sessionBy(loginSession.cookieHash);

async function callerOf(
  db: Db,
  found: Awaited<ReturnType<typeof sessionByToken>>,
): Promise<Caller | undefined> {
  if (!found) return undefined;
  const { key: _key, owes, isIdling, ...person } = found;
  // At most once a minute: open pages ask every 20 seconds.
  if (isIdling)
    await db.update(loginSession).set({ idleUntil: idleEnd() }).where(eq(loginSession.id, person.sessionId));
  const debts = (["password", "code", "questions"] as const).filter((debt) => owes[debt]);
  return { ...person, debts } as Caller;
}
