/*
 * Runs each demo rule through the export endpoint and expects it to match somebody but not
 * everybody, so that no demo rule is pointless.
 */
import { afterAll, beforeAll, expect, test } from "vitest";
import { startTestService, type TestService } from "../testing/service";
import { demoRules } from "./shared";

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
  expect(rows?.[0]?.totalRecords).toBeGreaterThan(0);
  // unevenLoad reads another source than the rest, hence its lower bound.
  expect(rows?.[0]?.totalRecords).toBeLessThan(name === "unevenLoad" ? 60 : 200);
});
