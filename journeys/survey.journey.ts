/*
 * Signs in somebody who has a survey waiting, tries to save it with gaps, completes it, and reads
 * the request that is sent. A second sign-in then has to skip the survey. The refusals follow the
 * order of the questions, so each answer given uncovers the next gap.
 */
import { expect, test, typePassword } from "./people";

test("a survey is answered once, with what is missing said in words, and not asked again", async ({
  page,
}) => {
  await page.goto("/CVoxtrelApp/index1");
  await typePassword(page, "survey");
  await page.waitForURL("**/pages/Survey");
  await expect(page.getByRole("heading", { name: "Safety at the training centre" })).toBeVisible();
  await expect(page.locator("input[name=name]")).toHaveValue("Noor de Vries");
  const save = page.getByRole("button", { name: "Save" });
  // The button is clicked after Escape, so this passes only if the alert is still open by then.
  const refused = async (message: string) => {
    await save.click();
    await expect(page.locator("#Error_Alert p")).toHaveText(message);
    await page.keyboard.press("Escape");
    await page.locator("#Error_Alert button").click();
  };

  await refused("You have not selected any option for Question 2");
  await page.getByLabel("Mostly safe").check();
  const elsewhere = page.locator("#otherplace");
  await expect(elsewhere).toBeDisabled();
  await page.getByRole("radio", { name: "Somewhere else:" }).check();
  await refused("You have not entered any text for Question 3");
  // The text holds a bar and a tilde on purpose, because both also separate answers in the string
  // that is sent.
  await elsewhere.fill("Stairs | back ~ door");
  await page.getByRole("radio", { name: "Insults: Often" }).check();
  await page.getByRole("radio", { name: "Damage to people's things: Never" }).check();
  await refused("You have not selected any option for category Threats of Question 4");
  await page.getByRole("radio", { name: "Threats: Never" }).check();
  await page.getByLabel("Something else").check();
  await page.locator("#otherhelp").fill("A bell");
  await page.locator("input[name=change]").fill("The rota");
  // What was filled in but not saved has to survive a reload.
  await page.reload();
  await expect(page.locator("#otherhelp")).toHaveValue("A bell");

  // The wait begins before the click, since a request sent earlier would be missed.
  const sent = page.waitForRequest("**/saveSurveyAnswers");
  await save.click();
  const { surveyAnswers } = (await sent).postDataJSON();
  // Within the quotes, \\| is one backslash and a bar: the typed signs arrive escaped, while the
  // bar at the end is a real separator.
  expect(surveyAnswers).toContain("~Stairs \\| back \\~ door|");
  await page.waitForURL("**/pages/thrumwell");

  await page.goto("/CVoxtrelApp/index1");
  await typePassword(page, "survey");
  await page.waitForURL("**/pages/thrumwell");
  await page.goto("/CVoxtrelApp/pages/Survey");
  await expect(page.getByText("There are no questions for you")).toBeVisible();
});
