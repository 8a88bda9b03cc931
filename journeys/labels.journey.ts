/*
 * Saves the shipped label files of three languages in one go as an administrator, and expects an
 * outcome for each language.
 */
import { expect, signIn, test } from "./people";

test("an administrator puts the shipped screen texts into the label store, language by language", async ({
  page,
}) => {
  await signIn(page, "admin");
  await page.goto("/CVoxtrelApp/pages/UpdateJsonFiles");
  await page.getByLabel("Corporate Voxtrel").check();
  // Uneven spaces do not matter, and the results come in the typed order: 26, 24, 10.
  await page.locator("#cinputlanguageId").fill("26, 24,10");
  const targets = page.locator(".cduCheckBox input");
  await expect(targets.last()).toBeDisabled();
  await targets.first().check();
  await page.getByRole("button", { name: "Save" }).click();
  await expect(page.locator("main li")).toHaveText([
    "local, language 26: Saved",
    "local, language 24: Saved",
    "local, language 10: There is no label file for this language.",
  ]);
});
