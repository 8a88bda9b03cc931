/*
 * Checks that an open session is judged by what is stored at the time of each request, and that
 * simultaneous look-ups do not mix up their sessions. The first test lists concerns, changes the
 * stored account, roles or passwords, and lists again with the same session. All cases share one
 * service and its database, and no change is undone.
 */
import { eq, inArray } from "drizzle-orm";
import { afterAll, beforeAll, expect, test } from "vitest";
import type { Db } from "../core/database";
import { setDemoPassword } from "../demo/start";
import { accountRole, role } from "../tables/menus";
import { account } from "../tables/people";
import { startTestService, type TestService } from "../testing/service";
import { findSession, sessionCookie } from "./caller";

let service: TestService;
beforeAll(async () => {
  service = await startTestService();
});
afterAll(() => service.close());

const rolesOf = (db: Db, id: number) =>
  db.select({ id: accountRole.roleId }).from(accountRole).where(eq(accountRole.accountId, id));

// Each case has a login name of its own, as its change stays. A directory refusal hides the
// session from the look-up, which gives 401; without an active role the session is still found,
// but its caller may do nothing here, which gives 403.
test.each<[string, string, (db: Db, id: number) => PromiseLike<unknown>, number]>([
  [
    "a refusal by the directory",
    "reporter",
    (db, id) => db.update(account).set({ directoryRefusal: "533" }).where(eq(account.id, id)),
    401,
  ],
  [
    "the loss of all roles",
    "manager",
    (db, id) => db.delete(accountRole).where(eq(accountRole.accountId, id)),
    403,
  ],
  [
    "the deactivation of all roles",
    "manager.k",
    (db, id) =>
      db
        .update(role)
        .set({ active: false })
        .where(inArray(role.id, rolesOf(db, id))),
    403,
  ],
  ["a new demo password", "reporter2", (db) => setDemoPassword(db, "another one"), 401],
])("an open session lists no concerns after %s", async (_case, loginName, change, code) => {
  const { userId, call } = await service.as(loginName);
  const asked = { userId, clientId: -1, projectId: -1, languageId: 1, searchText: "" };
  const list = async () =>
    (await call("restVoxtrelWorkListWsUrl", "loadStudentVoxtrelWorklist", asked)).responseCode;
  // The list has to work before the change, or the refusal after it would prove nothing.
  expect([100, 201]).toContain(await list());
  await change(service.db, userId);
  expect(await list()).toBe(code);
});

test("requests that arrive together are each answered for their own session", async () => {
  const people = await Promise.all(["admin", "teamlead", "admin", "reporter.k"].map(service.as));
  const cookies = [`${sessionCookie}=unknown`, ...people.map(({ cookie }) => cookie)];
  const callers = await Promise.all(
    cookies.map((cookie) => findSession(service.app.service, { headers: { cookie } } as never)),
  );
  // Compared by position: the unknown cookie must give `undefined` in its own place and leave the
  // others where they are.
  expect(callers.map((caller) => caller?.sessionId)).toEqual([
    undefined,
    ...people.map((one) => one.sessionId),
  ]);
});
