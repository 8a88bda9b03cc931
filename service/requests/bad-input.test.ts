/*
 * Sends malformed bodies to every listed endpoint of one started service and expects that none
 * ends in a status of 500 or more or in a logged failure. The setup fills `known` with ids from
 * stored rows and signs in an administrator; the sweep over the endpoints shares both and replaces
 * the session after each endpoint. The other tests send fixed requests and look at the refusal
 * itself: its status, its code, or both.
 */
import { eq } from "drizzle-orm";
import { afterAll, beforeAll, expect, test } from "vitest";
import { endpointPath, picturesPath, type ServiceRoot } from "../../contract/roots";
import { account } from "../tables/people";
import { badBodies } from "../testing/bad-bodies";
import { addConcern } from "../testing/concerns";
import { endpoints } from "../testing/endpoints";
import { grantAllMenus } from "../testing/people";
import { type Person, startTestService, type TestService } from "../testing/service";

let service: TestService;
let known: Record<string, unknown>;
let admin: Person;
/**
 * Filled by the log callback below and emptied with `splice(0)` for each endpoint, so that a line
 * is reported along with the bodies that were just sent.
 */
const errors: { reqId?: string; err?: { message: string } }[] = [];
beforeAll(async () => {
  service = await startTestService({}, (line) => {
    // `answerFailures` logs these two messages. A value that the database refused is answered as
    // an ordinary refusal, so the status alone would not give it away.
    if (/broke down|database refused/.test(line)) errors.push(JSON.parse(line));
  });
  const [row] = await service.db.select().from(account).where(eq(account.loginName, "admin"));
  const concernId = await addConcern(service.db, { by: "admin" });
  const { id: userId, clientId, projectId } = row ?? {};
  known = { userId, clientId, projectId, languageId: 1, voxtrelId: concernId, workListId: concernId };
  await grantAllMenus(service.db, Number(userId));
  admin = await service.as("admin");
});
afterAll(() => service.close());

const urlOf = (root: string, name: string) => endpointPath(root as ServiceRoot, name);
const post = (url: string, payload: string, cookie = "") =>
  service.app.inject({
    method: "POST",
    url,
    payload,
    headers: { cookie, "content-type": "application/json" },
  });

// BAD_INPUT=all tries every bad value in every field by itself.
test.each(endpoints)("no bad body breaks $name", async ({ url, request }) => {
  // All at once: they share one look-up of the session, before any of them can end it.
  const answers = await Promise.all(
    badBodies(request, known, process.env.BAD_INPUT === "all").map(async ({ what, payload }) => {
      const { statusCode, body } = await post(url, payload, admin.cookie);
      return { what, statusCode, body };
    }),
  );
  // A body of this endpoint may have ended the session, and both the call below and the next
  // endpoint need a live one.
  admin = await service.as("admin");
  // A value that only the database stops has passed a check that should have refused it.
  const logged = errors
    .splice(0)
    .map(
      ({ reqId = "?", err }) => `${answers.find(({ body }) => body.includes(reqId))?.what}: ${err?.message}`,
    );
  // Comparing with an empty list makes a failure print its culprits: the logged ones by the `what`
  // of the answer that quotes their `reqId`, the others with status and body.
  expect([...logged, ...answers.filter(({ statusCode }) => statusCode >= 500)]).toEqual([]);
  // Had a body locked the caller out, the endpoints after this one would be tried in vain.
  const unread = await admin.call("restVoxtrelWorkListWsUrl", "loadStudentInboxUnreadCount", known as never);
  expect(unread.responseCode).toBe(100);
});

test.each(["is-norvale-domain", "get-kc-token"])(
  "the refusal of %s does not pass for its bare answer",
  async (name) => {
    const answer = await post(urlOf("restAdminWsUrl", name), "{}");
    // Most refusals of endpoints go out with status 200 and their code in the body. Where the
    // answer is bare and strangers may ask, `refuse` sets the status to 400 as well, so both
    // numbers are checked.
    expect([answer.statusCode, answer.json().responseCode]).toEqual([400, 400]);
  },
);

test("a body that is nested without end is refused", async () => {
  // 50,000 brackets open and as many close: only about 100 KB, but deep enough to exhaust the
  // stack of code that calls itself once per level.
  const payload = `{"languageId":7,"labelO":{"a":${"[".repeat(50_000)}${"]".repeat(50_000)}}}`;
  const { cookie } = await service.as("admin");
  expect(
    (await post(urlOf("restAdminWsUrl", "saveLanguageLabel"), payload, cookie)).json().responseCode,
  ).toBe(400);
});

// `%00` decodes to a NUL, which PostgreSQL cannot hold in a text. One address has it in the path,
// the other in the query.
test.each([
  `/${picturesPath}poi/a%00b`,
  "/realms/norvale/protocol/openid-connect/auth?client_id=quorvane&response_type=code&scope=openid&state=%00",
])("NUL in the address %s is refused", async (url) => {
  expect((await service.app.inject({ url })).statusCode).toBe(400);
});
