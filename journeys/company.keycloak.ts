import { spawnSync } from "node:child_process";
import { mkdtempSync, rmSync } from "node:fs";
import { join } from "node:path";
import type { Page } from "@playwright/test";
import { startService } from "../bench/tools";
import { fillNewUser } from "./members";
import { test as base, expect, openUserMenu, signOut } from "./people";
import { answer, dismiss, press } from "./screen";

const keycloak = process.env.KEYCLOAK_URL ?? "";
const secret = "only-for-this-journey";
const password = "Concern-2026";

const person = (username: string, email: string, firstName: string) => ({
  ...{ username, email, firstName, lastName: "Quinn", emailVerified: true, enabled: true },
  credentials: [{ type: "password", value: password }],
});

/** A new realm with our client and the company's people, as its administrator would set it up. */
async function createRealm(realm: string, serviceUrl: string) {
  const login = { client_id: "admin-cli", grant_type: "password", username: "admin", password };
  const address = `${keycloak}realms/master/protocol/openid-connect/token`;
  const answer = await fetch(address, { method: "POST", body: new URLSearchParams(login) });
  const { access_token: token } = await answer.json();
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
  const made = await fetch(`${keycloak}admin/realms`, {
    method: "POST",
    headers: { authorization: `Bearer ${token}`, "content-type": "application/json" },
    body: JSON.stringify({ realm, enabled: true, clients: [client], users }),
  });
  expect(made.status, await made.text()).toBe(201);
}

const test = base.extend({
  // biome-ignore lint/correctness/noEmptyPattern: Playwright reads the fixtures from this pattern.
  baseURL: async ({}, use) => {
    const data = mkdtempSync(join(String(process.env.JOURNEY_FOLDER), "company-"));
    const realm = `company-${Date.now()}`;
    const settings = { DEMO: "no", IDENTITY_URL: keycloak, IDENTITY_SECRET: secret, REALM: realm };
    const command = ["run", "operator", "--", "ada@example.org", "--organisation", "Example Ltd"];
    const made = spawnSync("npm", [...command, "--first-name", "Ada", "--last-name", "Quinn"], {
      env: { ...process.env, ...settings, DATA_DIR: data },
    });
    expect(String(made.stdout), String(made.stderr)).toContain("ada@example.org is now an operator.");
    const service = await startService(data, settings);
    await createRealm(realm, service.url);
    await use(service.url);
    await service.stop();
    rmSync(data, { recursive: true, force: true });
  },
});

// The service starts from an empty folder, and Keycloak's first pages take their time.
test.describe.configure({ timeout: 600_000 });

async function typeName(page: Page, name: string) {
  await page.goto("/CVoxtrelApp/index");
  await page.locator("#txtLoginName").fill(name);
  await page.keyboard.press("Enter");
}

async function typePassword(page: Page) {
  await page.locator("#password").fill(password);
  await page.keyboard.press("Enter");
}

test("a company with a Keycloak: its operator, a person she adds, and a stranger", async ({ page }) => {
  await typeName(page, "ada");
  await typePassword(page);
  await openUserMenu(page);
  await page.locator("#userMenu").getByText("Admin", { exact: true }).click();
  await press(page, "Add User");
  await fillNewUser(page, "Quinn", "nina@example.org");
  await press(page, "Save");
  await answer(page, "Do you want to add new user?");
  await dismiss(page, "User saved successfully");

  // Ada leaves without signing out, and Nina comes to the same browser.
  await typeName(page, "nina");
  await expect(page.locator("#kc-attempted-username")).toHaveValue("ada");
  await page.locator("#reset-login").click();
  await page.locator("#username").fill("nina");
  await typePassword(page);
  await expect(page.locator(".user-name")).toHaveText("Nina Quinn");
  await signOut(page);
  await expect(page.locator("#txtLoginName")).toBeVisible();

  await typeName(page, "stranger@example.org");
  await typePassword(page);
  await dismiss(page, "We found no account for you.");
  await typeName(page, "ada");
  await page.locator("#reset-login").click();
  await page.locator("#username").fill("ada");
  await typePassword(page);
  await expect(page.locator(".user-name")).toHaveText("Ada Quinn");
});
