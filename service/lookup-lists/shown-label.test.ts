/*
 * Checks over the service's endpoints that actions are listed under their label in the asked
 * language, with 1 for English and 7 for German. Both tests use one running service, so what the
 * second writes to the database stays there.
 */
import { eq } from "drizzle-orm";
import { afterAll, beforeAll, expect, test } from "vitest";
import { reportAction } from "../tables/lookup-lists";
import { startTestService, type TestService } from "../testing/service";

let service: TestService;
beforeAll(async () => {
  service = await startTestService();
});
afterAll(() => service.close());

test("the entries of a list are called by their names in the asked language, also where it is asked alone", async () => {
  const manager = await service.as("manager");
  // Asks for the same list each time and varies the language alone.
  const actions = async (languageId: number) => {
    const asker = { projectId: 21, userId: manager.userId, clientId: 11, languageId };
    const answer = await manager.call("restVoxtrelWorkListWsUrl", "loadTeacherResponseActions", asker);
    return answer.teacherResponseActions?.map((action) => action.aliaseName);
  };
  expect(await actions(1)).toContain("Investigation started");
  expect(await actions(7)).toContain("Untersuchung begonnen");
});

test("administrators read English in place of a base name that only pages know", async () => {
  // An organisation of an earlier version has it for the other actions, too.
  const isStarted = eq(reportAction.name, "Investigation started");
  // Only the base name changes and the label rows stay, so an answer of "Investigation started"
  // must come from the English label.
  await service.db.update(reportAction).set({ name: "investigate" }).where(isStarted);
  const admin = await service.as("admin");
  const list = { clientId: 11, languageId: 7 };
  const answer = await admin.call("restVoxtrelWsUrl", "loadAdminReportsActionsList", list);
  // Other actions and their order do not matter here.
  expect(answer.teacherResponseActions?.map(({ name, aliaseName }) => [name, aliaseName])).toEqual(
    expect.arrayContaining([
      ["Investigation started", "Untersuchung begonnen"],
      ["Resolved", "Gelöst"],
      ["No action needed", "Kein Handlungsbedarf"],
    ]),
  );
});
