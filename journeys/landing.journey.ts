import type { Page } from "@playwright/test";
import { expect, signIn, signOut, test, typeSignIn } from "./people";
import { dismiss, open } from "./screen";

test("a manager of several projects chooses where to work, until the sign-out", async ({ page, context }) => {
  await signIn(page, "manager");
  await page.goto("/CVoxtrelApp/pages/landing");
  await page.getByRole("button", { name: "ORVIX" }).click();
  await expect(page.getByLabel("Client", { exact: true }).first()).toBeDisabled();
  await page.getByRole("combobox", { name: "Company Name" }).click();
  await page.getByRole("option", { name: "Norvale Harbour Plant" }).click();
  await page.getByRole("button", { name: "Go" }).click();
  await page.waitForURL("**/pages/thrumwell");
  const company = (tab: Page) => expect(tab.locator(".company-name"));
  await company(page).toHaveText("Norvale Harbour Plant");
  const another = await context.newPage();
  await open(another, "manageInviteCode");
  await company(another).toHaveText("Norvale Harbour Plant");
  await another.close();

  await open(page, "voxtrel");
  await page.getByLabel("Details").fill("The crane has no brake.");
  await context.clearCookies();
  // Only the token is taken out of the store, so a draft kept beside it can outlast the reload.
  await page.evaluate(() => localStorage.removeItem("jwtToken"));
  await page.reload();
  await dismiss(page, "What you have written is kept. Please sign in again.");
  await typeSignIn(page, "manager");
  await open(page, "voxtrel");
  await expect(page.getByLabel("Details")).toHaveValue("The crane has no brake.");
  await company(page).toHaveText("Norvale Harbour Plant");

  await signOut(page);
  await typeSignIn(page, "manager");
  // A real sign-out ends the choice, whereas the sign-in after the lost session still led to the
  // Harbour Plant.
  await company(page).toHaveText("Norvale Head Office");
});

test.describe("at another name of the service", () => {
  test.use({ expectedErrors: [/This page opens at/] });
  test("a page moves to the public address", async ({ page, baseURL }) => {
    const [address, path] = [String(baseURL), "/CVoxtrelApp/pages/forgot_password?account=7#top"];
    // Also for whoever opens the old link again at once.
    for (const _ of [1, 2]) {
      await page.goto(address.replace("127.0.0.1", "localhost") + path);
      await page.waitForURL(address + path);
      await expect(page.getByLabel("Username/Email id")).toBeVisible();
    }
  });

  test("a page stays where the public address leads back to it", async ({ page, baseURL }) => {
    const other = String(baseURL).replace("127.0.0.1", "localhost");
    // A page that moved to the public address would be sent straight back, and so round in a
    // circle.
    await page.route(`${baseURL}/**`, (route) =>
      route.fulfill({ status: 301, headers: { location: `${other}/CVoxtrelApp/index` } }),
    );
    await page.goto(`${other}/CVoxtrelApp/index`);
    await expect(page.getByText(`set PUBLIC_URL to ${other}/`)).toBeVisible();
  });
});
