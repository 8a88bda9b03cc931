/*
 * Signs people in through a running Keycloak and checks how the service follows the sessions
 * there. For each test, the baseURL fixture starts a service on its own data folder and creates a
 * realm of its own, so the tests share only the Keycloak server. One test passes several people
 * through a single browser; the other lets access tokens run out between its steps. In between,
 * administer changes or reads accounts on Keycloak's side, and the pages have to show the effect.
 */
import { spawnSync } from "node:child_process";
import { mkdtempSync, rmSync } from "node:fs";
import { join } from "node:path";
import { setTimeout } from "node:timers/promises";
import type { Page } from "@playwright/test";
import { endpointPath } from "../contract/roots";
import { startService } from "../scripts/running-service";
import { addResponse, fillReport } from "./cases";
import { fillNewUser } from "./members";
import { test as base, expect, openUserMenu, signOut } from "./people";
import { answer, dismiss, open, press } from "./screen";

/**
 * Has to end with a slash, because paths are appended directly, as in realms/master.
 */
const keycloak = process.env.KEYCLOAK_URL ?? "";
/**
 * Goes both to the realm's client and to the service as IDENTITY_SECRET; the two have to agree or
 * no sign-in succeeds.
 */
const secret = "only-for-this-journey";
/**
 * Used for the realm's people and also for Keycloak's own administrator, so the server has to be
 * started with it.
 */
const password = "Concern-2026";

/**
 * The address counts as verified and the password is already set, so a first sign-in asks for
 * nothing but name and password.
 */
const person = (username: string, email: string, firstName: string) => ({
  username,
  email,
  firstName,
  lastName: "Quinn",
  emailVerified: true,
  enabled: true,
  credentials: [{ type: "password", value: password }],
});

/** Short enough that a journey outlives several. */
const tokenSeconds = 10;
/**
 * One second more than the lifespan: 11,000 milliseconds for tokens of 10 seconds. This setTimeout
 * is the one from node:timers/promises, which returns a promise to await.
 */
const outliveToken = () => setTimeout((tokenSeconds + 1) * 1000);

/** Asks Keycloak as its administrator. */
async function administer(method: string, path: string, body?: object) {
  // Signs in anew for each call, so a call made after a long wait does not depend on an old token.
  const login = { client_id: "admin-cli", grant_type: "password", username: "admin", password };
  const address = `${keycloak}realms/master/protocol/openid-connect/token`;
  const answer = await fetch(address, { method: "POST", body: new URLSearchParams(login) });
  const { access_token: token } = await answer.json();
  const headers = { authorization: `Bearer ${token}`, "content-type": "application/json" };
  // The path is empty for creating a realm and otherwise starts with a slash. Without a body,
  // JSON.stringify gives undefined and fetch sends none, as a GET requires.
  const done = await fetch(`${keycloak}admin/realms${path}`, {
    method,
    headers,
    body: JSON.stringify(body),
  });
  // Read as text first, because a successful answer can be empty and JSON.parse would throw on
  // that. The same text explains a failed call.
  const text = await done.text();
  expect(done.ok, text).toBe(true);
  return text && JSON.parse(text);
}

/** A new realm with our client and the company's people, as its administrator would set it up. */
async function createRealm(realm: string, serviceUrl: string) {
  // People return to this page both after signing in and after signing out, so it is registered
  // for both.
  const entryPage = `${serviceUrl}CVoxtrelApp/index`;
  const client = {
    clientId: "quorvane",
    secret,
    redirectUris: [entryPage],
    attributes: { "post.logout.redirect.uris": entryPage },
  };
  const users = [
    person("ada", "ada@example.org", "Ada"),
    person("nina", "nina@example.org", "Nina"),
    // Took the name under which somebody has an account here.
    person("nina@example.org", "stranger@example.org", "Somebody"),
  ];
  const accessTokenLifespan = tokenSeconds;
  await administer("POST", "", { realm, enabled: true, accessTokenLifespan, clients: [client], users });
}

const test = base.extend<{ realm: string }>({
  // biome-ignore lint/correctness/noEmptyPattern: Playwright reads the fixtures from this pattern.
  realm: async ({}, use) => use(`company-${Date.now()}`),
  // Replaces Playwright's base address, so that relative addresses in the tests lead to this
  // service. The order matters: the operator is written to the data folder before the service
  // starts on it, and the realm comes last because its client needs the service's address.
  baseURL: async ({ realm }, use) => {
    // JOURNEY_FOLDER has to name an existing folder; mkdtempSync creates only the last part of the
    // path.
    const data = mkdtempSync(join(String(process.env.JOURNEY_FOLDER), "company-"));
    const settings = { DEMO: "no", IDENTITY_URL: keycloak, IDENTITY_SECRET: secret, REALM: realm };
    const command = ["run", "operator", "--", "ada@example.org", "--organisation", "Example Ltd"];
    const made = spawnSync("npm", [...command, "--first-name", "Ada", "--last-name", "Quinn"], {
      env: { ...process.env, ...settings, DATA_DIR: data },
    });
    expect(String(made.stdout), String(made.stderr)).toContain(
      "(ada@example.org) of Example Ltd is now an operator.",
    );
    const service = await startService(data, settings);
    await createRealm(realm, service.url);
    await use(service.url);
    // Runs after the test, whether it passed or not. The service stops first, since it works on
    // the folder that is then deleted.
    await service.stop();
    rmSync(data, { recursive: true, force: true });
  },
});

// The service starts from an empty folder, and Keycloak's first pages take their time.
test.describe.configure({ timeout: 600_000 });

/**
 * Ends after the name, because somebody whom Keycloak still knows is not asked for a password.
 */
async function typeName(page: Page, name: string) {
  await page.goto("/CVoxtrelApp/index");
  await page.locator("#txtLoginName").fill(name);
  await page.keyboard.press("Enter");
}

async function typePassword(page: Page) {
  await page.locator("#password").fill(password);
  await page.keyboard.press("Enter");
}

async function enter(page: Page, name: string) {
  await typeName(page, name);
  await typePassword(page);
}

/** Closes all pages without a sign-out, as people do at a shared computer. */
async function openNext(page: Page) {
  // The same context keeps the cookies, and with them the session at Keycloak, while the session
  // storage of the closed page is gone.
  const next = await page.context().newPage();
  await page.close();
  return next;
}

/**
 * Nina exists in Keycloak from the start; this gives her address an account in the service as
 * well. The page has to be signed in as the operator.
 */
async function addNina(page: Page) {
  await openUserMenu(page);
  await page.locator("#userMenu").getByText("Admin", { exact: true }).click();
  await press(page, "Add User");
  await fillNewUser(page, "Quinn", "nina@example.org");
  await press(page, "Save");
  await answer(page, "Do you want to add new user?");
  await dismiss(page, "User saved successfully");
}

test("a company with a Keycloak: its operator, a person she adds, and a stranger", async ({ page }) => {
  await enter(page, "ada");
  await addNina(page);

  // Keycloak knows Ada still, and lets her in by her name or address alone.
  let tab = page;
  // The capital letter in the address must make no difference.
  for (const name of ["ada", "Ada@example.org"]) {
    tab = await openNext(tab);
    await typeName(tab, name);
    await expect(tab.locator(".user-name")).toHaveText("Ada Quinn");
  }
  const second = await tab.context().newPage();
  await open(second, "messages");
  await expect(second.locator(".user-name")).toHaveText("Ada Quinn");
  await second.close();

  // Nina comes to the same browser, and reads nothing of Ada.
  tab = await openNext(tab);
  await typeName(tab, "nina");
  // Ada's session at Keycloak is still alive here. Asking for another name has to lead to the
  // password page for that name and not into Ada's account.
  await expect(tab.locator("#username")).toHaveValue("nina");
  await expect(tab.locator("body")).not.toContainText(/ada/i);
  await typePassword(tab);
  await expect(tab.locator(".user-name")).toHaveText("Nina Quinn");
  // Ends Nina's session, so that the next person is asked for a password.
  await signOut(tab);

  await enter(tab, "stranger@example.org");
  await dismiss(tab, "We found no account for you.");
  await expect(tab.locator("#txtLoginName")).toBeVisible();
});

test("a working day outlasts many access tokens, until somebody signs out or is disabled", async ({
  page: ada,
  browser,
  realm,
}) => {
  await enter(ada, "ada");
  await addNina(ada);
  // browser.newPage brings a context of its own, so Ada and Nina stay signed in side by side.
  const nina = await browser.newPage();
  await enter(nina, "nina");
  await outliveToken();
  await fillReport(nina, "The guard is off the press.");

  await outliveToken();
  await open(ada, "inbox");
  await ada.getByRole("tabpanel").getByText("The guard is off the press.").click();
  await addResponse(ada, "Resolved", "The guard is back.");
  await expect(ada.getByText("→ Closed")).toBeVisible();
  await outliveToken();
  await open(nina, "messages");
  await expect(nina.locator(".inbox-row")).toContainText("The guard is back.");

  await outliveToken();
  const [{ id }] = await administer("GET", `/${realm}/users?username=nina&exact=true`);
  const sessions = () => administer("GET", `/${realm}/users/${id}/sessions`);
  // A copy of Nina's cookies from before she signs out. Afterwards the service has to answer 401
  // to it, so signing out must end the session itself and not just empty her browser.
  const left = await browser.newContext({ storageState: await nina.context().storageState() });
  // Still a single session, although several access tokens have run out since she signed in.
  expect(await sessions()).toHaveLength(1);
  await signOut(nina);
  await expect(nina.locator("#txtLoginName")).toBeVisible();
  expect(await sessions()).toEqual([]);
  const url = new URL(endpointPath("restAdminWsUrl", "loadClients"), ada.url()).href;
  expect(await (await left.request.post(url, { data: {} })).json()).toMatchObject({ responseCode: 401 });

  await enter(nina, "nina");
  await expect(nina.locator(".user-name")).toHaveText("Nina Quinn");
  await administer("PUT", `/${realm}/users/${id}`, { enabled: false });
  // A token issued before the account was disabled can still be valid; once it has run out, the
  // service has to find out that Nina may no longer come in.
  await outliveToken();
  await open(nina, "messages");
  await answer(nina, "Your session has timed out", "OK");
  await expect(nina.locator("#txtLoginName")).toBeVisible();
  await left.close();
});
