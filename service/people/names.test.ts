/*
 * Checks how lists of people tell namesakes apart, through the endpoints of one test service that
 * the tests share. The first and the last test write equal names straight into the database and
 * never put them back. They do not disturb each other, because one works on the lists of client 11
 * and the other on the accounts of client 12.
 */
import { and, eq, ne } from "drizzle-orm";
import { afterAll, beforeAll, expect, test } from "vitest";
import { endpointPath } from "../../contract/roots";
import { account, person, reportsTo } from "../tables/people";
import { openBrowser } from "../testing/browser";
import { anyCriteria, configuration } from "../testing/people";
import { startTestService, type TestService } from "../testing/service";

let service: TestService;
beforeAll(async () => {
  service = await startTestService();
});
afterAll(() => service.close());

test("where two people have one name, what tells them apart stands behind it in every list to choose from", async () => {
  const { db } = service;
  const [admin, manager, teamlead] = [
    await service.as("admin"),
    await service.as("manager"),
    await service.as("teamlead"),
  ];
  await db.update(account).set({ userName: "Helen Brandt" }).where(eq(account.id, teamlead.userId));
  const named = { firstName: "HELEN", lastName: "Brandt" };
  await db.update(person).set(named).where(eq(person.accountId, teamlead.userId));
  // Puts both under the administrator, so that the administrator's inbox offers both as superiors.
  // A pair that is already stored is skipped.
  await db
    .insert(reportsTo)
    .values([manager, teamlead].map(({ userId }) => ({ accountId: userId, managerId: admin.userId })))
    .onConflictDoNothing();
  const here = { userId: admin.userId, clientId: 11, projectId: 21 };
  const { poiLists = [] } = await admin.call(configuration, "getReportTo", here);
  const both = ["Helen Brandt (manager)", "Helen Brandt (teamlead)"];
  expect(poiLists.map(({ value }) => value).filter((name) => name.includes("("))).toEqual(both);
  const inbox = await admin.call("restVoxtrelWorkListWsUrl", "loadReportoUserList", here);
  expect(inbox.reportToList?.map(({ reportToName }) => reportToName)).toEqual(expect.arrayContaining(both));
  // A page of one row holds only one of the two, yet each carries its mark: names are counted over
  // the whole result before the page is cut.
  const onPage = async (row: number) => {
    const page = { ...anyCriteria, fromPageNumber: row, toPageNumber: row, lastName: "Brandt" };
    return (await admin.call(configuration, "getPois", page)).poi?.map(({ mark }) => mark);
  };
  expect([await onPage(1), await onPage(2)]).toEqual([["(manager)"], ["(teamlead)"]]);
  const rows = { ...here, fromPageNumber: 1, toPageNumber: 9999999 };
  const { poi = [] } = await admin.call(configuration, "getPoiList", rows);
  // In the demo, a member and a customer have one name but for its accent.
  expect([...new Set(poi.map(({ mark }) => mark))].sort()).toEqual([
    ...["", "AC-410125", "chloe.abbott@norvale.example", "manager", "teamlead"],
  ]);
});

test("whoever has joined by the public form learns no team lead's name", async () => {
  const superiors = async (loginName: string) =>
    (await (await service.as(loginName)).call(configuration, "getReportTo", { clientId: 11 })).poiLists;
  expect(await superiors("stakeholder")).toEqual([]);
  expect(await superiors("stakeholder.lead")).not.toEqual([]);
});

test("strangers who register learn no login name from the list of superiors", async () => {
  const { db } = service;
  // Gives one name to the client's accounts of every user type but 1, so that the superiors
  // offered are namesakes, the very case in which a member sees login names.
  const ofKestrin = and(eq(account.clientId, 12), ne(account.userTypeId, 1));
  await db.update(account).set({ userName: "One Name" }).where(ofKestrin);
  const path = endpointPath(configuration, "getReportTo");
  const { poiLists } = await openBrowser(service.app)(path, { clientId: 12 });
  // With a single entry no name would be shared, and the next check would prove nothing.
  expect(poiLists.length).toBeGreaterThan(1);
  expect(new Set(poiLists.map(({ value }: { value: string }) => value))).toEqual(new Set(["One Name"]));
});
