/*
 * Walks through the dashboard's embedded map on a phone, by touch: it changes the project, widens
 * the filter, reads a cluster's chart and jumps to a town. Everything happens in the frame, except
 * for the choice of project on the page around it.
 */
import { clickPin, expect, filter, greenPin, pickFromMenu, shownCount } from "./maps";
import { signIn, test } from "./people";

test("on a phone a manager filters the dashboard's map, opens a cluster and finds a town", async ({
  page,
}) => {
  await signIn(page, "maps");
  await page.locator("#projectId").selectOption("136");
  const map = page.frameLocator("#geoFrame");
  await expect(map.locator("#map")).toHaveAttribute("data-layers", "locationLayer clusters");
  // The number under the map's first filter, which All must exceed.
  const atGloucester = await shownCount(map);
  await pickFromMenu(map, "Filter by", "Search By Operator");
  await filter(map, { topic_combobox: ["All"] });
  expect(await shownCount(map)).toBeGreaterThan(atGloucester);

  await clickPin(map, greenPin);
  await map.locator("#mapPopup [data-chart]").scrollIntoViewIfNeeded();
  await expect(map.locator("#mapPopup [data-chart] svg")).toContainText("Party Size > 10");
  await map.locator("#mapPopup").getByRole("button", { name: "Close" }).tap();

  await map.locator("#address").fill("Worces");
  await map.getByRole("option", { name: "Worcester, United Kingdom" }).tap();
  // The small scale shows that the map moved to the town, and the field is emptied for the next
  // search.
  await expect(map.locator(".ol-scale-line")).toHaveText("50 m");
  await expect(map.locator("#address")).toHaveValue("");
  // Evaluated inside the frame, so innerWidth is the width of the frame and not that of the phone.
  expect(await map.locator("nav").evaluate((bar) => bar.scrollWidth <= innerWidth)).toBe(true);
});
