import { eq } from "drizzle-orm";
import { afterAll, beforeAll, expect, test } from "vitest";
import { single } from "../core/database";
import { account } from "../tables/people";
import { plainBody } from "../testing/bad-bodies";
import { addConcern } from "../testing/concerns";
import { endpoints } from "../testing/endpoints";
import {
  acceptedPerson,
  acceptedValues,
  addSharedIds,
  mark,
  markNames,
  rowsBelongingTo,
  sharedId,
} from "../testing/organisations";
import { grantAllMenus } from "../testing/people";
import { startTestService, type TestService } from "../testing/service";
import { ALL } from "./scope";

/** What pages send for an entry that is to be added. */
const newId = 0;

let service: TestService;
let first: typeof account.$inferSelect;
let voxtrelId: number;
beforeAll(async () => {
  service = await startTestService();
  first = await accountOf("admin");
  voxtrelId = await addConcern(service.db, { by: "reporter" });
  await addSharedIds(service.db, first.clientId);
  await markNames(service.db, first.clientId);
});
afterAll(() => service.close());

async function accountOf(loginName: string) {
  return single(await service.db.select().from(account).where(eq(account.loginName, loginName)));
}

/** Triggers keep these. */
const keptByTriggers = ["concern_count", "concern_tally"];

async function rowsOf(table: string, id: number) {
  const rows = await rowsBelongingTo(service.db, table, id);
  return (
    rows
      .filter((one) => !keptByTriggers.includes(one.table))
      // A row that was changed and changed back has moved.
      .map(({ table, row, ctid }) => `${table} ${ctid} ${JSON.stringify(row)}`)
  );
}

const lacking = (rows: Iterable<string>, others: Iterable<string>) => {
  const known = new Set(others);
  return [...rows].filter((row) => !known.has(row));
};

/** Calls every endpoint with ids that exist in the first organisation. Gives those that showed one of its names. */
async function walk(loginName: string, claims: Record<string, number>[]) {
  const shown = new Set<string>();
  for (const { url, request } of endpoints) {
    // Anew for each: one of them ends the session.
    const { cookie } = await service.as(loginName);
    const bodies = claims.flatMap((claimed, i) =>
      [ALL, sharedId, newId].map((otherwise) => {
        const accepted = { ...acceptedValues, ...(otherwise !== ALL && acceptedPerson) };
        return JSON.stringify(plainBody(request, { ...accepted, languageId: 1, ...claimed }, i, otherwise));
      }),
    );
    for (const payload of new Set(bodies)) {
      const headers = { cookie, authorization: "Bearer  null", "content-type": "application/json" };
      const answer = await service.app.inject({ method: "POST", url, payload, headers });
      if (answer.body.includes(mark)) shown.add(url);
    }
  }
  return [...shown];
}

test.each(["manager.k", "admin.k"])(
  "no endpoint lets %s see or change a row of another organisation",
  async (loginName) => {
    const caller = await accountOf(loginName);
    // Rights alone would hide a list without a scope from most people.
    await grantAllMenus(service.db, caller.id);
    const before = await rowsOf("client", first.clientId);
    // One foreign claim at a time: the refusal of one would hide what another reaches.
    const own = { userId: caller.id, clientId: caller.clientId, projectId: caller.projectId, voxtrelId };
    const shown = await walk(loginName, [
      own,
      { ...own, userId: first.id },
      { ...own, clientId: first.clientId, projectId: first.projectId },
      { ...own, projectId: first.projectId },
      { ...own, clientId: -1, projectId: -1 },
    ]);
    const after = await rowsOf("client", first.clientId);
    expect.soft(shown, "Limit these queries to the caller's client, by requests/scope.ts.").toEqual([]);
    expect.soft(lacking(before, after), "Limit what changes these rows, by requests/scope.ts.").toEqual([]);
    expect.soft(lacking(after, before), "Limit what adds these rows, by requests/scope.ts.").toEqual([]);
  },
);

test("without a page's right nobody changes what that page keeps", async () => {
  const { id: userId, clientId, projectId } = await accountOf("reporter");
  const others = async () => {
    const own = await rowsOf("account", userId);
    return lacking(await rowsOf("client", clientId), own);
  };
  const before = await others();
  await walk("reporter", [
    { userId, clientId, projectId },
    { userId, clientId: -1, projectId: -1 },
  ]);
  const after = await others();
  const advice =
    "Let only the pages that show them change these rows: in contract/, { pages: [...] } as the endpoint's access.";
  expect.soft(lacking(before, after), advice).toEqual([]);
  // Whoever comes first to a new group of projects gives it the usual rows of a dashboard.
  const added = lacking(after, before).filter((row) => !row.startsWith("page_row"));
  expect.soft(added, advice).toEqual([]);
});
