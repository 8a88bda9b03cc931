/*
 * Runs against one started service how a language's screen texts are replaced through the saving
 * call, and how the shipped text files are fetched by address. The saving test reads the Dutch set
 * before and after the refused attempts, so a refusal that still wrote something would show.
 */
import { eq } from "drizzle-orm";
import { afterAll, beforeAll, expect, test } from "vitest";
import { account } from "../tables/people";
import { startTestService, type TestService } from "../testing/service";

let service: TestService;
beforeAll(async () => {
  service = await startTestService();
});
afterAll(() => service.close());

const save = async (who: string, languageId: string, labelO: Record<string, unknown>) =>
  (await (await service.as(who)).call("restAdminWsUrl", "saveLanguageLabel", { languageId, labelO }))
    .responseCode;
/**
 * Read without signing in; a missing set counts as empty text.
 */
const dutch = async () =>
  (await service.stranger.call("restAdminWsUrl", "getLanguageLabel", { languageId: 11 })).labelString ?? "";

test("only the operator replaces the screen texts of a language, and never by nothing", async () => {
  const before = await dutch();
  const labels = { default_save: "Opslaan!", ADErrorMessage: { other: "Vraag het de beheerder" } };
  // Even with the admin flag on its row, manager.k gets 403 below: the flag does not open this
  // call.
  await service.db.update(account).set({ isAdmin: true }).where(eq(account.loginName, "manager.k"));
  for (const other of ["manager", "manager.k"]) expect(await save(other, "11", labels)).toBe(403);
  expect(await save("admin", "11", {})).toBe(400);
  // Language 10 has no set to replace.
  expect(await save("admin", "10", labels)).toBe(404);
  expect(await dutch()).toBe(before);
  // The leading blank is tolerated: " 11" counts as 11.
  expect(await save("admin", " 11", labels)).toBe(100);
  expect(JSON.parse(await dutch())).toEqual(labels);
});

test("the shipped files are served whole, to pages of other servers too", async () => {
  const read = (file: string) => service.app.inject(`http://127.0.0.1:8080/CVoxtrelApp/messages/${file}`);
  const german = await read("messages_de.json");
  expect(german.json()).toMatchObject({ login_loginbutton: "Anmelden", frame_skip: "Zum Inhalt springen" });
  expect(german.headers["access-control-allow-origin"]).toBe("*");
  // The encoded slashes would lead to another folder if they were decoded and followed.
  for (const file of ["messages_xx.json", "added%2Fshell.json", "..%2F..%2Fpackage.json"])
    expect((await read(file)).statusCode).toBe(404);
});
