import { eq } from "drizzle-orm";
import { afterAll, beforeAll, expect, test } from "vitest";
import { createMember } from "../people/shared";
import { concern, concernEntry, concernMove } from "../tables/concerns";
import { addConcern } from "../testing/concerns";
import { addSharedIds } from "../testing/organisations";
import { grantAllMenus } from "../testing/people";
import { allRoads, differingRoads, valuesFor } from "../testing/roads";
import { startTestService, type TestService } from "../testing/service";
import { escalated } from "./events";

/** They differ in nothing but who wrote the anonymous concerns: one person here, two people there. */
let services: TestService[];
let id: number;
const authors = ["first.author", "second.author", "third.author"];
const statuses = ["New", "Pending", "Closed", "Junk"] as const;
beforeAll(async () => {
  services = await Promise.all([startTestService(), startTestService()]);
  for (const [i, { db }] of services.entries()) {
    // Both have reported nothing else, so that a list of who has reported differs, too.
    for (const loginName of authors)
      await createMember(db, {
        clientId: 11,
        projectIds: [21],
        userTypeCode: "ST",
        account: { loginName },
        person: { firstName: "Robin", lastName: loginName },
      });
    for (const by of [authors[0], authors[i]])
      for (const status of statuses)
        id = await addConcern(db, { by, status, text: "quagmire", latitude: "51.5", longitude: "-0.1" });
    // Whoever reports for the first time must not be told from the others either.
    id = await addConcern(db, { by: authors[2 * i], status: "New", text: "quagmire" });
    // One of them also reports openly: nothing there may tell of the others.
    await addConcern(db, { by: authors[0], anonymous: false, text: "quagmire" });
    // What reporters write later carries their name, too.
    const [{ reporterId } = { reporterId: 0 }] = await db.select().from(concern).where(eq(concern.id, id));
    await db
      .insert(concernEntry)
      .values({ concernId: id, side: "reporter", authorId: reporterId, text: "It still is." });
    await db
      .insert(concernMove)
      .values({ concernId: id, from: "Closed", to: "Closed", reason: escalated, byId: reporterId });
    // A list without a row would tell nothing.
    await addSharedIds(db, 11);
  }
});
afterAll(() => Promise.all(services.map((service) => service.close())));

test.each(["manager", "teamlead", "admin", "stakeholder.lead"])(
  "no endpoint, file or map tells %s who reported anonymously",
  async (loginName) => {
    let known = {};
    for (const service of services) {
      const { userId } = await service.as(loginName);
      await grantAllMenus(service.db, userId);
      known = await valuesFor(service, userId, id, "quagmire");
    }
    expect(
      await differingRoads(services, loginName, allRoads(known)),
      "Leave out who reported: shownReporterName in concerns/shared.ts gives the name that may be shown. Nor may anything link two reports of one person: no count, no key.",
    ).toEqual([]);
  },
  300_000,
);
