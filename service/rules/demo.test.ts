import { inArray } from "drizzle-orm";
import { afterAll, beforeAll, expect, test } from "vitest";
import { person } from "../tables/people";
import { startTestService, type TestService } from "../testing/service";
import { demoRules, selectedPeople } from "./shared";

let service: TestService;
beforeAll(async () => {
  service = await startTestService();
});
afterAll(() => service.close());

test.each(Object.entries(demoRules))("the demo's rule %s selects some but not all", async (name, id) => {
  const admin = await service.as("admin");
  const { ruleDataExportDetails: rows } = await admin.call("restMatrelWsUrl", "loadRuleDataExportDetails", {
    clientId: 11,
    projectId: 21,
    resultOutputColumns: "-1",
    dataSource: "Customers,-1",
    ruleIds: String(id),
  });
  const q = await service.db.$count(
    person,
    inArray(person.id, await selectedPeople(service.db, { id: 21, timeZone: "Europe/London" }, [id])),
  );
  console.log(name, rows?.[0]?.totalRecords, q, id == 81 ? JSON.stringify(rows) : "");
  expect(rows?.[0]?.totalRecords).toBeGreaterThan(0);
  expect(rows?.[0]?.totalRecords).toBeLessThan(name === "unevenLoad" ? 60 : 200);
});
