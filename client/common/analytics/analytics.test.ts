/*
 * Checks what the analytics modules send, page by page, and above all whose id the events carry.
 * Each test opens a page with fresh modules, tracks something and leaves the page, which makes the
 * service post its waiting batch to a stubbed fetch. The session store outlives openPage within a
 * test, so a name set at sign-in can reach later pages; it is cleared after each test.
 */
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { local, session } from "../stores";

interface Event {
  event: string;
  properties: Record<string, unknown>;
}
const sent: Event[] = [];
/**
 * Notes the batch before it fails, so every test that sends also shows that a dead service does
 * not disturb the page.
 */
const fetched = vi.fn(async (_url: string, { body }: { body: URLSearchParams }) => {
  sent.push(...JSON.parse(body.get("data") ?? ""));
  throw new Error("The analytics service is down.");
});

/** Each page load has modules of its own. */
async function openPage(page: string, url = "https://analytics.example/") {
  vi.resetModules();
  history.replaceState(null, "", `/CVoxtrelApp/pages/${page}?secret=1`);
  const analytics = await import("./index");
  analytics.startAnalytics(url);
  return analytics;
}
const leavePage = async () => {
  // The service is imported lazily and events wait for it, so leaving any sooner would find an
  // empty queue. The stub fills `sent` during the dispatch itself, and splice empties it for the
  // next page.
  await vi.dynamicImportSettled();
  window.dispatchEvent(new window.Event("pagehide"));
  return sent.splice(0);
};
/** Times and chance numbers may hold any digits. */
const told = (events: Event[]) =>
  JSON.stringify(events, (key, value) => (["time", "$insert_id", "distinct_id"].includes(key) ? "" : value));
const people = (events: Event[]) => [...new Set(events.map(({ properties }) => properties.distinct_id))];

beforeEach(() => {
  vi.stubGlobal("fetch", fetched);
  local.set("mixpanelToken", "a-token");
});
afterEach(() => {
  vi.unstubAllGlobals();
  fetched.mockClear();
  session.clear();
});

test("without an address or a token nothing is sent", async () => {
  // An empty string is not undefined, so the deployment's own address does not step in as the
  // default.
  (await openPage("inbox", "")).track("inboxPageNew");
  expect(await leavePage()).toEqual([]);
  local.remove("mixpanelToken");
  (await openPage("inbox")).track("inboxPageNew");
  expect(await leavePage()).toEqual([]);
  expect(fetched).not.toHaveBeenCalled();
});

// The page's whole name must be in the list: "inbox" is tracked, "inbox-student" is not.
test.each(["send-otp", "otp-page", "worklist", "inbox-student"])("%s sends nothing", async (page) => {
  (await openPage(page)).track("inboxPageNew");
  expect(await leavePage()).toEqual([]);
});

const manager = { userId: 103, userName: "Helen Brandt", userTypeCode: "HM" };

test("a manager is known at work, in one batch a page, and nobody where own concerns are raised or read", async () => {
  (await openPage("index")).trackSignIn(manager, "manager");
  // The page view comes first because the service records it when it is created. Identifying only
  // writes to the session store and so adds no event.
  expect((await leavePage()).map(({ event }) => event)).toEqual([
    "$mp_web_page_view",
    "[Login API] Login Success",
    "$create_alias",
  ]);
  const inbox = await openPage("inbox");
  inbox.track("inboxPageViewIncident", { "Incident Id": 1001 });
  inbox.track("sideBarMenu", {}, "Report Incident");
  const atWork = await leavePage();
  expect(fetched).toHaveBeenCalledTimes(2);
  expect(told(atWork)).not.toContain("secret");
  // The page view and the incident event carry the id from the session; the sidebar click, third
  // in the batch, must not.
  expect(people(atWork.slice(0, 2))).toEqual(["103"]);
  expect(atWork[1]?.properties).toMatchObject({ token: "a-token", "Incident Id": 1001 });
  expect(people(atWork.slice(2))).not.toEqual(["103"]);

  // The session still holds 103 here, yet these pages must use the id of the page load.
  for (const page of ["voxtrel", "messages"]) {
    (await openPage(page)).track("incidentPageSaveIncidentAPISuccess");
    const own = await leavePage();
    expect(own).toHaveLength(2);
    expect(people(own)).toEqual([expect.stringMatching(/^page-/)]);
    expect(told(own)).not.toMatch(/103|Helen/);
  }
});

test("somebody who only reports is never named, and no page is linked to the next", async () => {
  (await openPage("index")).trackSignIn({ userId: 101, userName: "Mara", userTypeCode: "ST" }, "reporter");
  const signIn = await leavePage();
  (await openPage("voxtrel")).track("incidentPageSaveIncidentAPISuccess");
  const report = await leavePage();
  expect(told([...signIn, ...report])).not.toMatch(/101|Mara|reporter/);
  // Had both pages shared an id, the set would hold one value, `second` would be undefined and the
  // match would fail.
  const [first, second] = people([...signIn, ...report]);
  expect([first, second]).toEqual([expect.stringMatching(/^page-/), expect.stringMatching(/^page-/)]);
});
