/*
 * Tests the filter dialogs of the maps: what Go does without a choice, what Reset restores, and
 * what a map does when its list of topics is missing from the answer. The first test runs one
 * sequence over the table of editions, while the second replaces answers of the service before it
 * opens its maps.
 */
import { expect, filter, loaded, openMap, pickFromMenu, shownCount } from "./maps";
import { signIn, test } from "./people";

type Case = [
  edition: string,
  projectId: number,
  entry: string,
  choices: Record<string, string[]>,
  alert?: string,
];

/**
 * The optional last entry is the message that Go gives when nothing was chosen.
 */
const resets: Case[] = [
  ["Brelton", 112, "Search Geo Topic", { topic_combobox: ["Irrigation"] }],
  ["ZuvErivoz", 110, "Search By Operator", { topic_combobox: ["Ben O'Connor"] }],
  [
    "LoadProfile",
    114,
    "Search By Cluster",
    { topic_combobox: ["Fall"], clusters: ["Flat"] },
    "Please select Topic and Cluster",
  ],
  ["Pallisk", 136, "Search By Operator", { topic_combobox: ["Coventry"] }, "Please select site name"],
  [
    "fenmoor",
    137,
    "Search By CVJ",
    { topic_combobox: ["2/1"], topic_combobox1: ["Law"] },
    "Please select CJV and Course",
  ],
];

test("Go asks for a choice, and Reset brings back the first rows but keeps the choice", async ({ page }) => {
  await signIn(page, "maps");
  for (const [edition, projectId, entry, choices, alert] of resets)
    await test.step(edition, async () => {
      const openDialog = () => pickFromMenu(page, edition === "ZuvErivoz" ? "Search" : "Filter by", entry);
      await openMap(page, edition, projectId);
      // Taken before any filter, as the number that Reset must bring back.
      const first = await shownCount(page);
      await openDialog();
      await filter(page, {});
      if (alert) {
        await expect(page.locator("#mapAlert")).toContainText(alert);
        await page.locator("#mapAlert").getByRole("button").click();
        await expect(page.locator("#map")).not.toHaveAttribute("data-layers", /clusters/);
        // Acknowledging the message leaves the dialog to be opened again; without a message the
        // choices go straight into the one already open.
        await openDialog();
      }
      await filter(page, choices);
      // The filtered number may be neither 0 nor the first one, so the filter has to change the
      // rows and still leave some.
      expect([0, first]).not.toContain(await shownCount(page));

      await openDialog();
      await filter(page, {}, "Reset");
      await expect.poll(() => shownCount(page)).toBe(first);
      await openDialog();
      // One option is still checked, so Reset restored the rows without clearing the choice.
      await expect(page.locator("#topic_combobox :checked")).toHaveCount(1);
    });
});

test("an answer without its list stops the first load of topics, but not that of bookings", async ({
  page,
}) => {
  await signIn(page, "maps");
  // Set before the map opens, since its first load already asks for these lists. The empty object
  // stands for an answer without its list.
  await page.route(/get(BqTopic|GlimmraTopic|PalliskSiteName)List$/, (route) => route.fulfill({ json: {} }));
  await openMap(page, "Brelton", 107);
  await expect(page.locator("#map")).toHaveAttribute("data-layers", "");
  await pickFromMenu(page, "Filter by", "Search Twitter Topic");
  await expect(page.locator("#topic_combobox_twitter")).toContainText("No entries");
  await page.locator("#close-search-topic_twitter").click();
  await pickFromMenu(page, "Filter by", "Search Geo Topic");
  await filter(page, { topic_combobox: ["All"] });
  await loaded(page);
  await expect(page.locator("#map")).toHaveAttribute("data-layers", "clusters_bq");

  // The route still applies here, yet both layers are drawn.
  await openMap(page, "Pallisk", 136);
  await expect(page.locator("#map")).toHaveAttribute("data-layers", "locationLayer clusters");
});
