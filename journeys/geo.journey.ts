/*
 * Drives the maps in a browser, both inside the dashboard's frame and on their own pages, against
 * known rows. Most checks compare the number of rows shown before and after an action, or read the
 * names of the drawn layers from the map's data-layers attribute. Where an answer has to be late,
 * odd or refused, the test intercepts the request or removes the session first. The helpers accept
 * the page or the frame, so the same steps serve both.
 */
import type { Page } from "@playwright/test";
import {
  clickPin,
  colours,
  editions,
  expect,
  filter,
  greenPin,
  loaded,
  openMap,
  pickFromMenu,
  shownCount,
} from "./maps";
import { signIn, test } from "./people";

const scale = (page: Page) => page.locator(".ol-scale-line");
const alert = (page: Page) => page.locator("#mapAlert");

/**
 * Waits for the message before it closes it, so two calls in a row can take two messages in their
 * order.
 */
async function acknowledge(page: Page, message: string | RegExp) {
  await expect(alert(page)).toContainText(message);
  await alert(page).getByRole("button").click();
}

test("from the dashboard into a map: a filter, a cluster's members and chart, and posts by month", async ({
  page,
}) => {
  await signIn(page, "maps");
  // A frame locator is resolved anew at each use, so it still works after the frame has loaded
  // another project.
  const map = page.frameLocator("#geoFrame");
  expect(await shownCount(map)).toBe(700);
  await pickFromMenu(map, "Filter by", "Search Geo Topic");
  await filter(map, { topic_combobox: ["All"] });
  // Choosing All shows four times the 700 rows of the first load, so the map does not begin with
  // everything.
  expect(await shownCount(map)).toBe(2800);

  await clickPin(map, greenPin);
  const popup = map.locator("#mapPopup");
  await expect(popup).toContainText(/1 of \d{3}.*Summary.*Fall \[\d+\]/);
  await expect(popup.locator("[data-chart] svg")).toContainText("Winter");
  await popup.getByRole("button", { name: "Next" }).click();
  await expect(popup).toContainText("2 of");
  // Keys are sent through the page, as a frame has no keyboard of its own; they reach the element
  // that has the focus.
  await page.keyboard.press("Escape");
  await expect(popup).toBeHidden();

  await pickFromMenu(map, "Social Media", "Twitter");
  await expect(map.locator("#map")).toHaveAttribute("data-layers", "tweetlayer");
  await expect(map.locator("#timeExtent")).toHaveText("Jan 2014 – Jan 2015");
  // Counted with the full range, as the number that playing is measured against.
  const inFirstYear = await shownCount(map);
  // One key press moves the end by one month, from Jan 2015 to Dec 2014.
  await map.getByRole("slider", { name: "To month" }).press("ArrowLeft");
  await expect(map.locator("#timeExtent")).toHaveText("Jan 2014 – Dec 2014");
  // It plays on a connection too whose answers take longer than a step.
  await page.route("**/query", (route) => setTimeout(() => route.continue().catch(() => {}), 700));
  // Each query is now held for 700 ms. Playing must still arrive at a month with clearly fewer
  // rows: from 1000 at the start, below 700.
  await map.getByRole("button", { name: "Play" }).click();
  await expect.poll(() => shownCount(map)).toBeLessThan(inFirstYear * 0.7);

  // The session keeps its project; the frame tells the chosen one.
  await page.locator("#projectId").selectOption("112");
  // The new project's own number shows that the frame followed the selection.
  await expect(map.locator("#mapCount")).toHaveText("480 on the map");
});

test("the map of concerns begins with all of them, and its slider narrows them by month", async ({
  page,
}) => {
  await signIn(page, "maps");
  await openMap(page, "Glimmra", 138);
  await expect(page.locator("#timeSlider")).toBeVisible();
  expect(await shownCount(page)).toBe(40);
  // Leaving out the last month must drop some of the 40 rows, and the step back must return them
  // all. Both are polled because the number changes some time after the key press.
  await page.getByRole("slider", { name: "To month" }).press("ArrowLeft");
  await expect.poll(() => shownCount(page)).toBeLessThan(40);
  await page.getByRole("slider", { name: "To month" }).press("ArrowRight");
  await expect.poll(() => shownCount(page)).toBe(40);
  await pickFromMenu(page, "Data Layer", "Twitter");
  await expect(page.locator("#timeExtent")).toHaveText("Dec 2013 – Jan 2016");
});

test("a printed map fills its paper, and the screen again afterwards", async ({ page }) => {
  await signIn(page, "maps");
  // Set before the map opens, so that its canvas is first drawn 360 wide.
  await page.setViewportSize({ width: 360, height: 740 });
  await openMap(page, "ZuvErivoz", 110);
  const drawnWidth = () =>
    page
      .locator("#map canvas")
      .first()
      .evaluate((canvas: HTMLCanvasElement) => canvas.width);
  await expect.poll(drawnWidth).toBe(360);
  // Not awaited yet: the promise settles when the page switches to print, which the PDF below
  // brings about. Awaiting it here would wait forever.
  const onPaper = page.evaluate(
    () =>
      new Promise((resolve) => {
        const answer = () => resolve(document.querySelector<HTMLCanvasElement>("#map canvas")?.width);
        matchMedia("print").addEventListener("change", answer, { once: true });
      }),
  );
  await page.pdf({ format: "A4", landscape: true });
  // A4 on its side is 297 mm, about 1123 CSS pixels, so more than 900 means that the canvas was
  // drawn anew for the paper and not left at 360.
  expect(await onPaper).toBeGreaterThan(900);
  await expect.poll(drawnWidth).toBe(360);
});

test("every edition is drawn with its rows and popups, and asks no other host", async ({ page, baseURL }) => {
  // Collects origins from before the sign-in on. Addresses that do not begin with http, such as
  // data: and blob:, name no host and are passed over.
  const hosts = new Set<string>();
  page.on(
    "request",
    (request) => request.url().startsWith("http") && hosts.add(new URL(request.url()).origin),
  );
  await signIn(page, "maps");
  for (const [edition, projectId, hasChart] of editions)
    await test.step(`${edition} ${projectId}`, async () => {
      await openMap(page, edition, projectId);
      expect(await shownCount(page)).toBeGreaterThan(24);
      // Polled, since the pins and the ground may be painted after the rows have been counted.
      await expect.poll(() => colours(page, ":is(.pins, .features)")).toBeGreaterThan(5);
      await expect.poll(() => colours(page, ".ol-layer")).toBeGreaterThan(5);
      // Enter opens a popup without the need to know where a pin lies in this edition.
      await page.locator("#map").press("Enter");
      await expect(page.locator("#mapPopup dd").first()).not.toBeEmpty();
      // Checks both ways: a missing chart fails, and so does one in an edition that should have
      // none.
      await expect(page.locator("#mapPopup [data-chart] svg")).toHaveCount(hasChart ? 1 : 0);
      if (hasChart) await expect(page.locator("#mapPopup [data-chart] svg")).toContainText(/\w/);
    });
  await openMap(page, "defaultGeoMap", 139);
  await expect.poll(() => colours(page, ".ol-layer")).toBeGreaterThan(1000);
  // The list must hold the base address and nothing else. An origin has no slash at its end, so
  // baseURL may not have one either.
  expect([...hosts]).toEqual([baseURL]);
});

/**
 * The last entry is the whole data-layers value expected after the filter. It is compared as one
 * string, so the order of the names counts.
 */
type Case = [
  edition: string,
  projectId: number,
  entry: string,
  choices: Record<string, string[]>,
  layers: string,
];
/**
 * The choices are keyed by the dialog's fields, each with the options to pick. One edition can
 * stand here with several projects, as the project also decides the layers: Brelton gives
 * clusters_water for 112, but clusters_churn and another for 108.
 */
const filters: Case[] = [
  ["Brelton", 112, "Search Geo Topic", { topic_combobox: ["Irrigation"] }, "clusters_water"],
  ["Brelton", 108, "Search Geo Topic", { topic_combobox: ["High"] }, "clusters_churn energyconsumtionLayer"],
  [
    "Brelton",
    126,
    "Search By Dunmere",
    { customergroup: ["Non-Residential"], city: ["Bellport", "E Islip"] },
    "clusters_dunmere energyconsumtionLayerdunmere",
  ],
  ["LoadProfile", 114, "Search By Cluster", { topic_combobox: ["Fall"], clusters: ["Flat"] }, "clusters_bq"],
  ["ZdDashboard", 131, "Search By Date", { topic_combobox: ["Texas"] }, "locations clusters"],
  ["Pallisk", 136, "Search By Operator", { topic_combobox: ["Coventry"] }, "locationLayer clusters"],
  ["Pallisk", 136, "Search Facebook Topic", { topic_combobox_facebook: ["What's new"] }, "facebooklayer"],
  [
    "fenmoor",
    137,
    "Search By CVJ",
    { topic_combobox: ["2/1"], topic_combobox1: ["Law"] },
    "worldBoundary clusters",
  ],
  [
    "Dunmere_Brelton",
    135,
    "Clusters Location",
    { "cluster-location_combobox": ["Non-Residential"] },
    "clusterlocation",
  ],
  [
    "Dunmere_Brelton",
    135,
    "Customer Usage",
    { customergroup: ["Residential"] },
    "energyconsumtionLayerdunmere",
  ],
  [
    "Dunmere_Brelton",
    135,
    "Billing Program Distribution",
    { program_distribution_combobox: ["Residential"] },
    "programdistribution",
  ],
  [
    "Dunmere_Brelton",
    135,
    "Program Recommendation",
    { program_recommendation_combobox: ["Non-Residential"] },
    "programrecomandation",
  ],
  [
    "Dunmere_Brelton",
    135,
    "Collection Distribution",
    { collection_distribution_combobox: ["Residential"] },
    "collectiondistribution",
  ],
  ["Dunmere_Brelton", 135, "JD Power Survey", { csi_range_combobox: ["300-400", "900-1000"] }, "csi"],
  [
    "Dunmere_Brelton",
    135,
    "Customer Calls",
    { customer_call_combobox: ["Number of Calls by zip code"] },
    "customercall",
  ],
];

test("every filter changes what is shown", async ({ page }) => {
  await signIn(page, "maps");
  for (const [edition, projectId, entry, choices, layers] of filters)
    await test.step(`${edition} ${entry}`, async () => {
      await openMap(page, edition, projectId);
      // Each step opens its map afresh, so this number is free of the filter before it.
      const before = await shownCount(page);
      await pickFromMenu(page, "Filter by", entry);
      await filter(page, choices);
      await expect(page.locator("#map")).toHaveAttribute("data-layers", layers);
      // An empty map and an unchanged number both fail. A new row therefore needs a choice whose
      // number differs from that of the first load.
      expect([0, before]).not.toContain(await shownCount(page));
    });
});

test("a late answer is dropped, and a refused one is told", async ({ page }) => {
  await signIn(page, "maps");
  await openMap(page, "Brelton", 119);
  // A promise runs its executor at once, so release is the real resolver before any request can be
  // held.
  let release = () => {};
  const held = new Promise<void>((resolve) => {
    release = resolve;
  });
  await page.route("**/getVerranoPointDetailsList", async (route) => {
    // Holds just the request that names Sensor Mini. The later one for All goes through, so the
    // two answers arrive in reverse order.
    if (route.request().postData()?.includes("Sensor Mini")) await held;
    await route.continue();
  });
  await pickFromMenu(page, "Filter by", "Search By Verrano");
  await page.locator("#devicename").selectOption("Sensor Mini");
  // The years stay locked while the answer for the chosen device is awaited.
  await expect(page.locator("#orderyear")).toBeDisabled();
  await page.locator("#devicename").selectOption("All");
  await expect(page.locator("#orderyear")).toBeEnabled();
  // The answer for Sensor Mini comes in now, after that for All. If it were used, the years and
  // the rows would be those of the wrong device.
  release();
  await page.locator("#orderyear").selectOption({ index: 1 });
  await expect(page.locator("#mapCount")).toHaveText("375 on the map");

  // Without its cookies the session is gone, so the request that Reset sends is refused.
  await page.context().clearCookies();
  await page.locator("#verrano-search-reset").click();
  // The refusal is told in two messages, and the second is looked for after the first has been
  // closed.
  await acknowledge(page, "error trapped in error: function(msg, url, line)");
  await acknowledge(page, /^msg = .*, url = error, line = Your session has timed out/);
  // The map must come to rest after a refusal too, and not stay in its loading state.
  await loaded(page);
});

test("strangers' text stays text, bad rows are skipped, and a cluster that is too large is refused", async ({
  page,
}) => {
  await signIn(page, "maps");
  // A name that would run as markup if the popup inserted it as HTML.
  const booking = { firstName: "<img src=x onerror=alert(1)>", lon: -1.9, lat: 52.25 };
  // The route reads this at each request, so raising it later changes the next answer without a
  // new route.
  let count = 1000;
  // All the bookings share one point and so fall into one cluster. The two rows after them lack a
  // usable place: one has no latitude, the other has empty strings.
  await page.route("**/getPalliskPointDetailsList", (route) =>
    route.fulfill({
      json: { palliskPointsList: [...Array(count).fill(booking), { lon: 3 }, { lon: "", lat: "" }] },
    }),
  );
  await openMap(page, "Pallisk", 136);
  await clickPin(page, greenPin);
  // The name has to appear letter by letter, tags included.
  await expect(page.locator("#mapPopup")).toContainText(`1 of 1,000FirstName:${booking.firstName}`);
  // Now 1001, the first size above the limit; 1000 was still opened.
  count++;
  await openMap(page, "Pallisk", 136);
  await page.locator("#map").press("Enter");
  await acknowledge(page, "Sorry, that cluster contains more than 1000 points. Zoom in for more detail.");
  await expect(page.locator("#mapPopup")).toBeHidden();
});

test("the older page: dates, places, history, measuring, bookmarks and the overview", async ({ page }) => {
  await signIn(page, "maps");
  await openMap(page, "ZuvErivoz", 107);
  // The first load covers a short span, which makes this the small number that the wide search
  // must exceed fivefold.
  const thisMonth = await shownCount(page);
  await pickFromMenu(page, "Search", "Search By Date");
  // A start far in the future lies after the end date, so the search is refused and the dialog
  // stays open for the next try.
  await page.locator("#startDate").fill("2999-01-01");
  await filter(page, {});
  await expect(page.locator("#search-date-container")).toContainText("To Date must not be before From Date.");
  await page.locator("#startDate").fill("2001-01-01");
  await filter(page, {});
  expect(await shownCount(page)).toBeGreaterThan(thisMonth * 5);

  await expect(scale(page)).toHaveText("500 km");
  await page.locator("#address").fill("Bellport, NY");
  await page.locator("#locate").click();
  await expect(scale(page)).toHaveText("2 km");
  // The scale line tells which view is shown: 500 km before the search for the town, 2 km after
  // it. Prev and Next must move between these two.
  await pickFromMenu(page, "Navigation", "Prev Extent");
  await expect(scale(page)).toHaveText("500 km");
  await pickFromMenu(page, "Navigation", "Next Extent");
  await expect(scale(page)).toHaveText("2 km");

  await pickFromMenu(page, "Utilities", "Distance Measurement");
  await page.getByRole("button", { name: "Distance", exact: true }).click();
  // Both points lie on one row, 400 pixels apart, and the double click ends the line. That is 15.2
  // km on the projected map, times the cosine of the latitude, about 0.757, which makes 11.5 km.
  await page.mouse.click(200, 400);
  await page.mouse.dblclick(600, 400);
  // 400 pixels of 38 metres, at 40.8 degrees north.
  await expect(page.locator("#measurementDiv")).toContainText(/11\.5\d km/);

  await pickFromMenu(page, "Utilities", "Book Mark");
  await page.getByRole("button", { name: "Add Bookmark" }).click();
  // The line break at the end presses Enter, which saves the name.
  await page.keyboard.type("Bellport\n");
  // Opens the page again, so the bookmark has to come from storage and not from memory.
  await openMap(page, "ZuvErivoz", 107);
  await pickFromMenu(page, "Utilities", "Book Mark");
  await page.getByRole("button", { name: "Bellport", exact: true }).click();
  await expect(scale(page)).toHaveText("2 km");
  await page.locator("#clear-storage").click();
  await page.locator("#confirmModel").getByRole("button", { name: "OK" }).click();
  await acknowledge(page, "Bookmarks Removed.");
  await expect(page.locator("#bookmarks li")).toHaveCount(0);

  await pickFromMenu(page, "Utilities", "Overview Map");
  await expect(page.locator("#overviewMapDiv .ol-overviewmap-box")).toBeVisible();
});

test("a map of coloured areas alone does not say that it has nothing to show", async ({ page }) => {
  await signIn(page, "maps");
  await openMap(page, "ZdDashboard", 107);
  // Waited for first: the check for no count would pass at once on a page that has not drawn
  // anything yet.
  await expect(page.getByText("over 60")).toBeVisible();
  await expect(page.locator("#mapCount")).toHaveCount(0);
});

test("a stranger, a reporter and another organisation get a calm map without rows", async ({ page }) => {
  // Opened without signing in. The ground must be drawn, but there is neither a count nor a
  // message.
  await page.goto("/CVoxtrelApp/ZuvErivozApplication/geoHtml/ZuvErivoz");
  await loaded(page);
  await expect.poll(() => colours(page, ".ground")).toBeGreaterThan(5);
  await expect(page.locator("#mapCount, #mapAlert")).toHaveCount(0);
  for (const login of ["reporter", "manager.k"]) {
    // Ends the session of the one before, so that each login starts afresh.
    await page.context().clearCookies();
    await signIn(page, login);
    for (const [edition, projectId] of [
      ["Brelton", 107],
      ["WyqLocation", 134],
    ] as const) {
      await openMap(page, edition, projectId);
      // Somebody signed in is told that there are no rows, unlike the stranger above, who gets no
      // count at all.
      await expect(page.locator("#mapCount")).toHaveText("Nothing to show");
      await expect(alert(page)).toBeHidden();
    }
  }
  await openMap(page, "Glimmra", 23);
  await expect(page.getByText("This map shows only reports that were sent with a name")).toBeVisible();
  // Redirects are not followed, so the 404 must be the first answer and not that of a page it
  // leads to.
  const unknown = await page.request.get("/CVoxtrelApp/ZuvErivozApplication/geoHtml/null", {
    maxRedirects: 0,
  });
  expect(unknown.status()).toBe(404);
});
