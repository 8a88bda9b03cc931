import { eq, inArray } from "drizzle-orm";
import { afterEach, beforeEach, expect, test } from "vitest";
import { layerPath } from "../../contract/map-services";
import { single } from "../core/database";
import { concern, concernEntry, concernMove, concernReading, concernResponse } from "../tables/concerns";
import { attachment } from "../tables/files";
import { account } from "../tables/people";
import { addConcern } from "../testing/concerns";
import { grantAllMenus } from "../testing/people";
import { allRoads, differingRoads, valuesFor } from "../testing/roads";
import { type Person, startTestService, type TestService } from "../testing/service";

const statuses = Array.from({ length: 30 }, (_, i) => (["Pending", "Closed", "Junk", "New"] as const)[i % 4]);

/**
 * Employees' complaints in two companies, some in each status, with all that a road could show of them. Whoever adds a rule to
 * visibility.ts adds a concern that it hides: the test sees no other rules.
 */
async function addComplaints({ db }: TestService) {
  const more = { text: "quagmire", anonymous: false, latitude: "51.5", longitude: "-0.1" };
  for (const projectId of [22, 21])
    for (const [i, status] of statuses.entries()) {
      const file = {
        storedName: `1_complaint_${projectId}${i}.pdf`,
        contentType: "application/pdf",
        size: 1,
      };
      const { id: attachmentId } = single(await db.insert(attachment).values(file).returning());
      await addConcern(db, { ...more, projectId, status, attachmentId });
    }
}

/** The ids of all concerns that somebody cannot open. */
async function closedTo(person: Person, { db }: TestService) {
  const closed = [];
  for (const { id } of await db.select({ id: concern.id }).from(concern).orderBy(concern.id)) {
    const asked = { voxtrelId: id };
    const { responseCode } = await person.call("restVoxtrelWorkListWsUrl", "loadVoxtrelVersion", asked);
    if (responseCode !== 100) closed.push(id);
  }
  return closed;
}

/** The first of them lacks what the person cannot open. The roads lead to one of these concerns. */
async function roadsFor(loginName: string) {
  const [lacking, whole] = services;
  if (!lacking || !whole) throw new Error("Two services are compared.");
  // In both, since answers hold the session's number.
  const [, person] = [await lacking.as(loginName), await whole.as(loginName)];
  const closed = await closedTo(person, whole);
  for (const part of [concernMove, concernEntry, concernResponse, concernReading])
    await lacking.db.delete(part).where(inArray(part.concernId, closed));
  await lacking.db.delete(concern).where(inArray(concern.id, closed));
  for (const { db } of services) await grantAllMenus(db, person.userId);
  return allRoads(await valuesFor(whole, person.userId, closed.at(-1), "quagmire"));
}

let services: TestService[];
beforeEach(async () => {
  services = await Promise.all([startTestService(), startTestService()]);
  for (const service of services) await addComplaints(service);
});
afterEach(() => Promise.all(services.map((service) => service.close())));

test.each(["teamlead", "stakeholder.lead", "stakeholder", "reporter"])(
  "no list, search, figure, export or map shows %s a concern that this person cannot open",
  async (loginName) => {
    const roads = await roadsFor(loginName);
    expect(
      await differingRoads(services, loginName, roads),
      "Take the conditions of concerns/visibility.ts, or an inbox that is made from them.",
    ).toEqual([]);
  },
  300_000,
);

test("each of these roads would show it, were it not for that", async () => {
  const lead = "stakeholder.lead";
  const roads = await roadsFor(lead);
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
  const found = await differingRoads(
    services,
    lead,
    roads.filter(({ name }) => telling.includes(name)),
  );
  expect(found.toSorted()).toEqual(telling.toSorted());
}, 300_000);
