/*
 * Checks that a stranger cannot tell a registered address from a new one by what the service
 * answers. Each entry of `tries` is one way to probe, and gives what the stranger gets to see. The
 * test runs it first for an address that has registered, then for one that has not, and expects
 * equal results. All tries share one service and its database, so whatever one of them leaves
 * behind is there for the next.
 */
import { eq } from "drizzle-orm";
import { afterAll, beforeAll, expect, test } from "vitest";
import { endpointPath } from "../../contract/roots";
import { takeForStrangers } from "../core/daily-messages";
import { client } from "../tables/clients";
import { rateCounter } from "../tables/rate-limits";
import { openBrowser } from "../testing/browser";
import { mailedPassword } from "../testing/credentials";
import { startTestService, type TestService } from "../testing/service";

let service: TestService;
beforeAll(async () => {
  service = await startTestService();
});
afterAll(() => service.close());

const configuration = (name: string) => endpointPath("restConfigurationWsUrl", name);
const names = { firstName: "Ida", middleName: "", lastName: "Falk", gender: "F", cellPhone: "" };

/** What a stranger can try, all from one browser. */
function strangersTools() {
  const browser = openBrowser(service.app);
  const join = async (email: string, userLoginPassword?: string) => {
    const poi = { ...names, email, userLoginPassword };
    const form = { vclientCode: "KESTRIN Services Ltd", poi };
    return (await browser(configuration("savePoiStakeHolder"), form)).responseCode;
  };
  const register = async (email: string, employeeCode = "") => {
    const { poiLists } = await browser(configuration("getClass"), { clientId: 12, languageId: " 1" });
    const place = { classId: poiLists[0].key, grade: "1", reportToStr: "111", address1: "" };
    const poi = { ...names, ...place, email, employeeCode };
    return browser(configuration("registerUser"), { clientId: 12, projectId: 23, poi });
  };
  return { browser, join, register };
}
type Tools = ReturnType<typeof strangersTools>;

const tries: Record<string, (tools: Tools, email: string) => Promise<unknown>> = {
  "an employee code that somebody has": async ({ register }, email) => {
    await register("own@mail.example", "S-1");
    return register(email, "S-1");
  },
  "the answer's record id": ({ register }, email) => register(email),
  "the limit of mails with the login name": async ({ browser, join }, email) => {
    for (let i = 0; i < 10; i++) await browser("forgotLoginName", { email });
    return join(email);
  },
  "the limit of registrations": async ({ join }, email) => {
    const codes = [];
    // Two more than the ten that `registrations` allows for one address, so that the codes past
    // the limit are compared too.
    for (let i = 0; i < 12; i++) codes.push(await join(email));
    return codes;
  },
  "an own password that waits for the link": async ({ browser, join }, loginName) => {
    await join(loginName, "squatter");
    await join(loginName);
    return (await browser("authenticate", { loginName, password: "squatter" })).responseCode;
  },
  "the last messages of a new organisation": async ({ join }, email) => {
    const isThis = eq(client.id, 12);
    await service.db.update(client).set({ isReleased: false }).where(isThis);
    await takeForStrangers(service.db, 12, 50);
    const codes = [await join(email), await join(email, "squatter")];
    // The other tries use the same organisation, so it has to be released again before they run.
    await service.db.update(client).set({ isReleased: true }).where(isThis);
    return codes;
  },
};

test.each(Object.keys(tries))("no stranger learns who has registered before, by %s", async (way) => {
  // "the answer's record id" becomes `the-answer-s-record-id`: each way has its own two addresses,
  // and meets no account that another way has made.
  const slug = way.replace(/\W+/g, "-");
  const [known, unknown] = [`known-${slug}@mail.example`, `unknown-${slug}@mail.example`];
  await strangersTools().join(known);
  const password = await mailedPassword(service, known);
  const { responseCode } = await openBrowser(service.app)("authenticate", { loginName: known, password });
  // Makes sure that the first address really has an account. Otherwise two unknown addresses would
  // be compared, and the test would pass without showing anything.
  expect(responseCode).toBe(295);
  const answers = [];
  for (const email of [known, unknown]) {
    // Without this, the second address would start with the counts that the first has used up, and
    // the answers could differ for that reason alone.
    await service.db.delete(rateCounter);
    answers.push(await tries[way]?.(strangersTools(), email));
  }
  expect(answers[0]).toEqual(answers[1]);
});
