import { eq, sql } from "drizzle-orm";
import { afterAll, beforeAll, expect, test } from "vitest";
import { single } from "../core/database";
import { account } from "../tables/people";
import { plainBody } from "../testing/bad-bodies";
import { addConcern } from "../testing/concerns";
import { endpoints } from "../testing/endpoints";
import { grantAllMenus } from "../testing/people";
import { startTestService, type TestService } from "../testing/service";

let service: TestService;
/** Texts that only the first organisation's rows hold. */
let foreign: Set<string>;
beforeAll(async () => {
  service = await startTestService();
  foreign = await textsOfFirstOrganisation();
});
afterAll(() => service.close());

const textsIn = (value: unknown): string[] =>
  typeof value === "string"
    ? [value]
    : typeof value === "object" && value
      ? Object.values(value).flatMap(textsIn)
      : [];

/** Of all tables whose rows belong to a client, also of those that are yet to come. */
async function textsOfFirstOrganisation() {
  const { db } = service;
  const tables = await db
    .select({ name: sql<string>`table_name` })
    .from(sql`information_schema.columns`)
    .where(sql`table_schema = 'public' and column_name = 'client_id'`);
  const isFirst = sql`client_id = (select client_id from ${account} where login_name = 'admin')`;
  const own = new Set<string>();
  const others = new Set<string>();
  for (const { name } of tables) {
    const table = sql.identifier(name);
    const rows = await db
      .select({ row: sql`to_jsonb(${table})`, isOwn: sql<boolean>`coalesce(${isFirst}, false)` })
      .from(sql`${table}`);
    for (const { row, isOwn } of rows) for (const text of textsIn(row)) (isOwn ? own : others).add(text);
  }
  // A source of rules, for everybody, has the name of a segment there.
  others.add("Energy customers");
  // Shorter ones may be the service's own words, such as "Customers".
  return new Set([...own].filter((text) => !others.has(text) && /\p{L}{3}/u.test(text) && text.length > 9));
}

async function accountOf(loginName: string) {
  return single(await service.db.select().from(account).where(eq(account.loginName, loginName)));
}

test.each(["manager.k", "admin.k"])(
  "no endpoint shows %s a row of the first organisation",
  async (loginName) => {
    const [caller, first] = await Promise.all([accountOf(loginName), accountOf("admin")]);
    // Rights alone would hide a list without a scope from most people.
    await grantAllMenus(service.db, caller.id);
    const voxtrelId = await addConcern(service.db, { by: "reporter" });
    const claims = [
      { userId: first.id, clientId: first.clientId, projectId: first.projectId, voxtrelId },
      { userId: caller.id, clientId: caller.clientId, projectId: caller.projectId },
      { userId: caller.id, clientId: -1, projectId: -1 },
    ];
    const found: string[] = [];
    for (const { url, request } of endpoints) {
      const { cookie } = await service.as(loginName);
      for (const [i, claimed] of claims.entries()) {
        const answer = await service.app.inject({
          method: "POST",
          url,
          payload: plainBody(request, { languageId: 1, ...claimed }, i),
          headers: { cookie, authorization: "Bearer  null" },
        });
        const shown = String(answer.headers["content-type"]).includes("json")
          ? textsIn(answer.json())
          : [answer.body];
        const leaked = shown.find((text) => foreign.has(text));
        if (leaked) found.push(`${url}: ${leaked}`);
      }
    }
    expect(found).toEqual([]);
  },
);
