import { randomBytes } from "node:crypto";
import { mkdtempSync, readFileSync, rmSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { eq } from "drizzle-orm";
import { drizzle } from "drizzle-orm/pglite";
import type { FastifyInstance } from "fastify";
import { inject } from "vitest";
import { endpointPath, type ServiceRoot } from "../../contract/roots";
import type { Answer, Name, Request, Root } from "../../contract/subjects";
import { buildApp } from "../app";
import { readConfig } from "../core/config";
import { casing, type Database, type Db, openDatabase } from "../core/database";
import { startEngine } from "../core/embedded-database";
import { hashSecret } from "../core/secrets";
import { sessionCookie } from "../requests/caller";
import { account } from "../tables/people";
import { loginSession } from "../tables/sign-in";
import { template, withServer } from "./server-databases";

async function openTestDatabase(): Promise<Database> {
  const server = process.env.TEST_DATABASE_URL;
  if (!server) {
    const copy = new Blob([readFileSync(inject("preparedDatabase"))]);
    const { engine, close } = await startEngine(undefined, copy);
    return { db: drizzle(engine, { casing }) as unknown as Db, close };
  }
  const name = `${template}_${randomBytes(6).toString("hex")}`;
  await withServer(server, (query) => query(`create database ${name} template ${template}`));
  const database = await openDatabase({ url: new URL(`/${name}`, server).href });
  const close = async () => {
    await database.close();
    await withServer(server, (query) => query(`drop database ${name} with (force)`));
  };
  return { ...database, close };
}

/** Without what a form has loaded, all that it sends counts as changed. */
export type Body<R extends Root, N extends Name<R>> =
  Request<R, N> extends { loaded: infer Loaded }
    ? Omit<Request<R, N>, "loaded"> & { loaded?: Loaded }
    : Request<R, N>;

export interface Person {
  userId: number;
  sessionId: number;
  cookie: string;
  /** Calls an endpoint as this person, the way a page does. */
  call<R extends Root, N extends Name<R>>(
    root: R,
    name: N,
    body: Body<R, N>,
    headers?: Record<string, string>,
  ): Promise<Answer<R, N>>;
}

export interface TestService {
  app: FastifyInstance;
  db: Db;
  dataDir: string;
  /** Signs somebody of the demo organisation in. */
  as(loginName: string): Promise<Person>;
  stranger: Person;
  close(): Promise<void>;
}

function person(app: FastifyInstance, userId = 0, sessionId = 0, cookie = ""): Person {
  return {
    userId,
    sessionId,
    cookie,
    async call(root, name, body, headers) {
      const answer = await app.inject({
        method: "POST",
        url: endpointPath(root as ServiceRoot, name),
        headers: {
          "content-type": "application/json; charset=utf-8;",
          authorization: "Bearer  null",
          realm: "null",
          cookie,
          ...headers,
        },
        payload: JSON.stringify(body),
      });
      if (answer.statusCode !== 200)
        throw new Error(`${name} broke down: ${answer.statusCode} ${answer.body}`);
      return answer.json();
    },
  };
}

/** The whole service on a database of its own, with the demo organisation in it. `onLog` gets each line of its log. */
export async function startTestService(
  env: NodeJS.ProcessEnv = {},
  onLog?: (line: string) => void,
): Promise<TestService> {
  const dataDir = mkdtempSync(join(tmpdir(), "service-test-"));
  const database = await openTestDatabase();
  const { db } = database;
  const logger = onLog && { level: "trace", stream: { write: onLog } };
  const app = await buildApp(
    readConfig({
      DATA_DIR: dataDir,
      UNLIMITED_ADDRESSES: "127.0.0.1",
      REPORTS_PER_HOUR: "1000",
      REPORTS_PER_DAY: "1000",
      ...env,
    }),
    db,
    { logger },
  );
  return {
    app,
    db,
    dataDir,
    stranger: person(app),
    async as(loginName) {
      const [found] = await db
        .select({ id: account.id })
        .from(account)
        .where(eq(account.loginName, loginName));
      if (!found) throw new Error(`There is no ${loginName}.`);
      const secret = randomBytes(16).toString("hex");
      const [opened] = await db
        .insert(loginSession)
        .values({
          accountId: found.id,
          cookieHash: hashSecret(secret),
          expiresAt: new Date(Date.now() + 3600_000),
        })
        .returning({ id: loginSession.id });
      return person(app, found.id, opened?.id, `${sessionCookie}=${secret}`);
    },
    async close() {
      await app.close();
      await database.close();
      rmSync(dataDir, { recursive: true, force: true });
    },
  };
}
