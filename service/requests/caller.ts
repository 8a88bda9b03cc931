import { and, eq, gt, isNull, or, sql } from "drizzle-orm";
import type { AnyPgColumn } from "drizzle-orm/pg-core";
import type { FastifyRequest } from "fastify";
import type { Debt } from "../../contract/endpoint";
import { readCookie } from "../core/cookies";
import type { Db } from "../core/database";
import { prepared } from "../core/prepared";
import { lostSession } from "../core/refusal";
import { hashSecret } from "../core/secrets";
import { isSameName } from "../core/text";
import type { ExternalSessions } from "../identity/external-sessions";
import { client } from "../tables/clients";
import { externalSession } from "../tables/identity";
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
export type Rank = Pick<Caller, "userTypeCode" | "isAdmin" | "isStakeholder">;

/** Team leads and managers, who answer what others report. */
export const isResponder = (caller: Pick<Rank, "userTypeCode">) => caller.userTypeCode !== "ST";

/** Refuses a page that was opened for one person after another tab signed somebody else in. */
export function assertSamePerson(caller: Caller, userId: number) {
  if (caller.userId !== userId) throw lostSession();
}

/** As `assertSamePerson`, for the pages that name their person by login name. */
export function assertSameLoginName(caller: Caller, loginName: string) {
  if (!isSameName(caller.loginName, loginName)) throw lostSession();
}

/** Longer than a computer sleeps over lunch with its pages open. Awake, they ask every ten minutes. */
const idleMinutes = 120;

/** When a browser that was left behind stops opening the messages, unless another request comes. */
export const idleEnd = () => new Date(Date.now() + idleMinutes * 60_000);

export const sessionCookie = "voxtrel_session";

/** The bearer token, if any. Pages without one send "null". */
export function bearerToken(request: FastifyRequest): string | undefined {
  const token = /^Bearer\s+(\S+)\s*$/i.exec(request.headers.authorization ?? "")?.[1];
  return token === "null" || token === "undefined" ? undefined : token;
}

export interface Sessions {
  db: Db;
  externalSessions: ExternalSessions;
}

/**
 * The session of a request, even one with debts. The bearer token names it: where its session has ended, the cookie's
 * does not take its place, since that may be another person's.
 */
export async function findSession(
  { db, externalSessions }: Sessions,
  request: FastifyRequest,
): Promise<Caller | undefined> {
  const token = bearerToken(request);
  const secret = readCookie(request, sessionCookie);
  const cookieHash = secret && hashSecret(secret);
  const found = token
    ? await sessionByToken(db, hashSecret(token))
    : cookieHash && (await sessionByCookie(db, cookieHash));
  if (!found) return undefined;
  if (token && found.isTokenOver && found.cookieHash !== cookieHash) return undefined;
  if (found.isRenewalDue && !(await externalSessions.goesOn(String(found.tokenHash)))) return undefined;
  return callerOf(db, found);
}

const hasAnyRole = sql<boolean>`(
  exists (select from ${accountRole} held join ${role} r on r.id = held.role_id and r.active
    where held.account_id = ${account.id})
  or exists (select from ${accountMenu} own where own.account_id = ${account.id} and own.granted))`;

const sessionBy = (column: AnyPgColumn) => {
  const sessions = prepared((db) =>
    db
      .select({
        userId: account.id,
        clientId: account.clientId,
        projectId: account.projectId,
        loginName: account.loginName,
        userTypeCode: userType.code,
        isAdmin: account.isAdmin,
        isOperator: account.isOperator,
        isStakeholder: account.isStakeholder,
        hasAnyRole,
        languageId: account.languageId,
        sessionId: loginSession.id,
        cookieHash: loginSession.cookieHash,
        tokenHash: loginSession.tokenHash,
        isTokenOver: sql<boolean>`coalesce(${loginSession.tokenEndsAt} < now(), false)`,
        isRenewalDue: sql<boolean>`coalesce(${externalSession.renewAt} < now(), false)`,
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
      .leftJoin(externalSession, eq(externalSession.tokenHash, loginSession.tokenHash))
      .where(
        and(
          eq(column, sql.placeholder("key")),
          isNull(loginSession.closedAt),
          gt(loginSession.expiresAt, sql`now()`),
          or(isNull(loginSession.idleUntil), gt(loginSession.idleUntil, sql`now()`)),
          eq(account.active, true),
          isNull(account.directoryRefusal),
          eq(client.active, true),
        ),
      ),
  );
  return async (db: Db, key: string) => (await sessions(db).execute({ key }))[0];
};
const sessionByToken = sessionBy(loginSession.tokenHash);
const sessionByCookie = sessionBy(loginSession.cookieHash);

type FoundSession = NonNullable<Awaited<ReturnType<typeof sessionByToken>>>;

async function callerOf(db: Db, found: FoundSession): Promise<Caller> {
  const { cookieHash, tokenHash, isTokenOver, isRenewalDue, owes, isIdling, ...person } = found;
  // At most once a minute: open pages ask every 20 seconds.
  if (isIdling)
    await db.update(loginSession).set({ idleUntil: idleEnd() }).where(eq(loginSession.id, person.sessionId));
  const debts = (["password", "code", "questions"] as const).filter((debt) => owes[debt]);
  return { ...person, debts } as Caller;
}
