import { afterAll, beforeAll, expect, test } from "vitest";
import { startTestService, type TestService } from "../testing/service";

let service: TestService;
beforeAll(async () => {
  service = await startTestService();
});
afterAll(() => service.close());

test("the entries of a list are called by their names in the asked language, also where it is asked alone", async () => {
  const manager = await service.as("manager");
  const actions = async (languageId: number) => {
    const asker = { projectId: 21, userId: manager.userId, clientId: 11, languageId };
    const answer = await manager.call("restVoxtrelWorkListWsUrl", "loadTeacherResponseActions", asker);
    return answer.teacherResponseActions?.map((action) => action.aliaseName);
  };
  expect(await actions(1)).toContain("Investigation started");
  expect(await actions(7)).toContain("Untersuchung begonnen");
});
