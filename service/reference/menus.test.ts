/*
 * Starts the service on a test database and follows one stakeholder through a change of role. The
 * role that the change leads to is first made unknown, then `loadMenus` has to bring it back with
 * its menu entries.
 */
import { eq } from "drizzle-orm";
import { afterAll, beforeAll, expect, test } from "vitest";
import { defaultMenu, role } from "../tables/menus";
import { pagesOf, peopleTools } from "../testing/people";
import { startTestService, type TestService } from "../testing/service";
import { loadMenus } from "./menus";

let service: TestService;
beforeAll(async () => {
  service = await startTestService();
});
afterAll(() => service.close());

test("a stakeholder who is made a team lead gets the inbox, also in a client older than that role", async () => {
  // Renamed and no longer marked as built in, the row cannot be found as this role any more.
  await service.db
    .update(role)
    .set({ builtIn: null, name: "Another role" })
    .where(eq(role.builtIn, "stakeholderRespondent"));
  // The record of default entries goes too, or the next load would take them for granted already.
  await service.db.delete(defaultMenu).where(eq(defaultMenu.builtIn, "stakeholderRespondent"));
  await loadMenus(service.db);

  const pages = async () => pagesOf(await service.as("stakeholder.k"));
  expect(await pages()).toEqual(["stackholderfeedback", "messages"]);
  const { edit } = peopleTools(() => service);
  expect((await edit(await service.as("admin.k"), "stakeholder.k", { grade: 2 })).responseCode).toBe(100);
  expect(await pages()).toEqual(
    expect.arrayContaining(["thrumwell", "inbox", "stackholderfeedback", "messages"]),
  );
});
