import { eq, inArray, sql } from "drizzle-orm";
import { afterAll, beforeAll, expect, test } from "vitest";
import { layerPath } from "../../contract/map-services";
import { concern } from "../tables/concerns";
import { attachment } from "../tables/files";
import { accountMenu, menuEntry } from "../tables/menus";
import { account } from "../tables/people";
import { addConcern } from "../testing/concerns";
import { allRoads, differingRoads, valuesFor } from "../testing/roads";
import { startTestService, type TestService } from "../testing/service";

const storedName = "1_complaint_1.pdf";
const statuses = Array.from({ length: 30 }, (_, i) => (["Pending", "Closed", "Junk", "New"] as const)[i % 4]);
const lead = "stakeholder.lead";

/** Employees' complaints, one in each status, with all that a road could show of them. */
async function addComplaints({ db }: TestService) {
  const file = { storedName, contentType: "application/pdf", size: 1 };
  const [{ id: attachmentId } = { id: 0 }] = await db.insert(attachment).values(file).returning();
  const more = { text: "quagmire", anonymous: false, attachmentId, latitude: "51.5", longitude: "-0.1" };
  const ids = [];
  for (const status of statuses) ids.push(await addConcern(db, { ...more, status }));
  return ids;
}

let services: TestService[];
let known: Record<string, unknown>;
beforeAll(async () => {
  services = await Promise.all([startTestService(), startTestService()]);
  for (const [i, service] of services.entries()) {
    const { db } = service;
    const ids = await addComplaints(service);
    // The first service never had them; only their numbers are used up.
    if (i === 0) await db.delete(concern).where(inArray(concern.id, ids));
    const { userId } = await service.as(lead);
    await db.execute(sql`
      insert into ${accountMenu} (account_id, menu_id, granted) select ${userId}, id, true from ${menuEntry}
      on conflict (account_id, menu_id) do update set granted = true`);
    known = await valuesFor(service, userId, ids.at(-1), "quagmire");
  }
});
afterAll(() => Promise.all(services.map((service) => service.close())));

test("no road tells a stakeholder who answers others of a complaint", async () => {
  expect(await differingRoads(services, lead, allRoads(known))).toEqual([]);
}, 300_000);

test("each of these roads would tell it, were the same person no stakeholder", async () => {
  for (const { db } of services)
    await db.update(account).set({ isStakeholder: false }).where(eq(account.loginName, lead));
  const telling = [
    "loadVoxtrelDetailsByVoxtrelId",
    "loadTeacherWorkList",
    "getWorklistSearch",
    "loadTeacherResponses",
    "saveTeacherReplyOnVoxtrel",
    "loadUserProjects",
    "loadBqThrumwellGraphs",
    "loadWordCloud",
    "graphDataExport",
    "getReportData",
    layerPath("concerns"),
  ];
  const roads = allRoads(known).filter(({ name }) => telling.includes(name));
  expect((await differingRoads(services, lead, roads)).toSorted()).toEqual(telling.toSorted());
}, 300_000);
