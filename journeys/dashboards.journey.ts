/*
 * Drives the dashboards in a browser: figures that change after a concern, chart settings, page
 * configuration, uploaded pages, reports, prints and failed requests. The tests act through shared
 * helpers and then compare what the page shows with what a download, a request or a later reload
 * holds. Several of them save a trial value and then the former one, which proves that a value
 * changed back is stored too. Listeners for downloads, popups, requests and responses are set up
 * before the action that causes them, since a quick answer would otherwise be missed.
 */
import { read, utils } from "@e965/xlsx";
import type { Locator, Page } from "@playwright/test";
import { writeHtml } from "../service/dashboards/reports/html";
import type { PanelTable } from "../service/dashboards/shape";
import { reporter } from "./cases";
import { addMember, newOrganisation, uniqueName } from "./credentials";
import { cutTables, expectEveryGraphType, openCharts } from "./dashboards";
import { call } from "./endpoints";
import { loseAnswer } from "./interference";
import { expect, password, signIn, test } from "./people";
import { dismiss, downloaded, open, press } from "./screen";

/**
 * Reads the sheet named Data with each row as an array, so the headings are row 0. A workbook
 * without that sheet gives an empty list, and the comparison fails instead of the reading.
 */
const rowsOf = ({ bytes }: { bytes: Buffer }) =>
  utils.sheet_to_json<unknown[]>(read(bytes).Sheets.Data ?? {}, { header: 1 });

/**
 * Opens a filter list, clears one entry and closes the list with Escape. The wait for zero
 * checkboxes covers the whole page, so it works just where no other checkbox is showing; it keeps
 * the next click from landing on a list that is still open. The choice is not applied here: the
 * caller presses Go.
 */
async function untick(page: Page, list: string, name: string) {
  await page.locator(list).click();
  await page.getByRole("checkbox", { name }).uncheck();
  await page.keyboard.press("Escape");
  await expect(page.getByRole("checkbox")).toHaveCount(0);
}

test("a new concern moves a manager's figures, which are narrowed, exported and drawn in an own way", async ({
  page,
  browser,
  request,
}) => {
  // The figures below are exact, so they need an organisation of their own, in which no other
  // test's concerns are counted. It starts without records, as the check for the empty panel
  // shows.
  const codes = await newOrganisation(request);
  const manager = await addMember(request, codes("Manager"), { newPassword: password });
  const member = await addMember(request, codes("Employee"), { newPassword: password });
  await signIn(page, manager.loginName);
  const statuses = page.locator("#PCHRT2");
  await expect(page.locator("#allChartContainer > section")).toHaveCount(8);
  await expect(statuses).toHaveText("No Records Found");
  await expect(page.locator("#manageDashboardByProjects")).toBeHidden();

  const colleague = await reporter(browser, member.loginName);
  await colleague.report("The gate is stuck.", true);
  await colleague.report("The gate is still stuck.");
  // The dashboard was loaded before the two concerns came in. Enter in a date field fetches the
  // figures again without a press on Go.
  await page.locator("#txtToDate").press("Enter");
  // Label and count are separate elements whose texts run together: "New2" is the status New with
  // two concerns.
  await expect(statuses.getByRole("listitem")).toHaveText(["New2", "Pending0", "Closed0", "Junk0"]);
  const file = await downloaded(page, () => press(page, "Download: Message status"));
  expect(file.name).toBe("Message status.xlsx");
  // Joining turns each row into text with commas, so the rows ["Status", "Total"] and ["New", 2]
  // become "Status,Total New,2".
  expect(rowsOf(file).join(" ")).toBe("Status,Total New,2 Pending,0 Closed,0 Junk,0");

  // Takes the nearest ancestor that has aria-busy, because position 1 on the ancestor axis is the
  // closest one. An opacity of 0.4 marks figures that no longer match the filters. The check
  // retries until the style arrives, so callers must await it.
  const isDimmed = (charts: Locator, dimmed: boolean) =>
    expect(charts.locator("xpath=ancestor::*[@aria-busy][1]")).toHaveCSS("opacity", dimmed ? "0.4" : "1");
  const from = page.locator("#txtFromDate");
  const applied = await from.inputValue();
  // Dimming follows the difference between the filters and the figures shown, not the mere fact of
  // an edit: another date dims the panel, and typing the applied date again clears it without Go.
  await from.fill("1/5/2020");
  await isDimmed(statuses, true);
  await from.fill(applied);
  await isDimmed(statuses, false);
  await untick(page, "#PINPUT5", "Junk");
  await isDimmed(statuses, true);
  await press(page, "Go");
  await expect(statuses.getByRole("listitem")).toHaveText(["New2", "Pending0", "Closed0"]);
  await isDimmed(statuses, false);
  // The export has to follow the applied filters: the row for Junk is gone from the file as it is
  // from the panel.
  const narrowed = await downloaded(page, () => press(page, "Download: Message status"));
  expect(rowsOf(narrowed).join(" ")).toBe("Status,Total New,2 Pending,0 Closed,0");

  // The enlarged view starts as narrow, and has filters of its own.
  await page.locator("#fltPCHRT2").click();
  const enlarged = page.locator("#filterGraphRegion");
  await expect(enlarged.getByRole("listitem")).toHaveText(["New2", "Pending0", "Closed0"]);
  await isDimmed(enlarged, false);
  // The enlarged view is narrowed on top of what it took over: Junk was already left out, and
  // without Closed two statuses remain.
  await untick(page, "#FILTER3", "Closed");
  await isDimmed(enlarged, true);
  // The search stays inside this view's own filters, as the dashboard behind it has a Go too.
  await page.locator("#filterChartInputDiv").getByText("Go", { exact: true }).click();
  await expect(enlarged.getByRole("listitem")).toHaveText(["New2", "Pending0"]);
  await isDimmed(enlarged, false);
  // Both concerns are New, so that slice is 2 of 2, or 100%. A click on it exports the enlarged
  // view's figures. The locator is looked up afresh at each use, which lets it serve again after
  // the view has been closed and reopened.
  const slice = enlarged.getByText("100%");
  expect(rowsOf(await downloaded(page, () => slice.click())).join(" ")).toBe("Status,Total New,2 Pending,0");
  await page.keyboard.press("Escape");

  // Another choice here sets the status filter back to All. The enlarged view must then export the
  // same rows as the very first file, with Closed and Junk included again, which shows that
  // neither earlier narrowing has stuck.
  await page.locator("#categorywisedashboardselect").selectOption("Negative");
  await expect(page.locator("#PINPUT5")).toHaveText("All");
  await page.locator("#fltPCHRT2").click();
  expect(rowsOf(await downloaded(page, () => slice.click()))).toEqual(rowsOf(file));

  await page.goto("/CVoxtrelApp/pages/configureChartPage");
  await page.getByLabel("Chart Type: Message status").selectOption("GRID");
  // Unticking View takes the Location panel off the dashboard, which is why 7 of the 8 sections
  // are left at the end.
  await page.getByLabel("View: Location").uncheck();
  // The width is tried on both sides of its upper limit: 120 is refused with a message, while 100,
  // the limit itself, is saved.
  await page.getByLabel("Width: Message status").fill("120");
  await press(page, "Save");
  await dismiss(page, "Width must be a whole number from 1 to 100.");
  await page.getByLabel("Width: Message status").fill("100");
  await press(page, "Save");
  await dismiss(page, "Thrumwell Updated Successfully");
  await page.goto("/CVoxtrelApp/pages/thrumwell");
  // As a grid the panel has table cells, and their texts run together: "New", "2" and "100%" read
  // as "New2100%".
  await expect(statuses.locator("tbody tr").first()).toHaveText("New2100%");
  await expect(page.locator("#allChartContainer > section")).toHaveCount(7);
});

test("every graph type is drawn; series are picked, a pivot table is laid out, and a resize asks once", async ({
  page,
}) => {
  await signIn(page, "manager");
  await expectEveryGraphType(page);
  await expect(page.getByRole("link", { name: "ethics@norvale.example" })).toHaveAttribute(
    "href",
    /^mailto:/,
  );

  // This panel and the pivot table belong to the group that expectEveryGraphType has selected, so
  // that call has to come first.
  const lines = page.locator("#PCHRT18");
  await lines.getByRole("button", { name: "Legend" }).click();
  // Junk is ticked before New, and the legend is expected in that order. Without a choice New
  // comes first, as the list after the later Go shows.
  for (const name of ["Junk", "New"]) await page.getByRole("checkbox", { name }).check();
  await page.keyboard.press("Escape");
  await expect(lines.getByRole("listitem")).toHaveText(["Junk", "New"]);

  const pivot = page.locator("#PCHRT24");
  await pivot.getByLabel("Graph Type").selectOption("Heatmap");
  await expect(pivot.getByLabel("Aggregation")).toHaveValue("Sum");
  // The two fields are placed in two ways: Location with the keyboard, which makes it the rows,
  // and Category by dragging it with the mouse into the columns.
  await pivot.getByRole("button", { name: "Location" }).press("Enter");
  await pivot.getByRole("button", { name: "Category" }).hover();
  await page.mouse.down();
  const zone = await pivot.getByRole("group", { name: "Columns" }).boundingBox();
  // The drop point lies inside the zone, 80 to the right of and 40 below its top left corner: a
  // zone at 500, 300 is hit at 580, 340. The eight steps give the page pointer moves on the way,
  // where a single jump would give it one.
  await page.mouse.move((zone?.x ?? 0) + 80, (zone?.y ?? 0) + 40, { steps: 8 });
  await page.mouse.up();
  await expect(pivot.getByRole("rowheader", { name: "Canteen" })).toBeVisible();
  await expect(pivot.getByRole("columnheader", { name: "Discrimination" })).toBeVisible();

  const answered = page.waitForResponse("**/loadBqThrumwellGraphs");
  await page.setViewportSize({ width: 1100, height: 800 });
  await answered;
  // The new figures after the resize must not undo the reader's work: the pivot layout and the
  // picked series are still there.
  await expect(pivot.getByRole("rowheader", { name: "Canteen" })).toBeVisible();
  await expect(lines.getByRole("listitem")).toHaveText(["Junk", "New"]);

  // Other data has other series and fields: the earlier choices must not leave the panels empty.
  await untick(page, "#PINPUT5", "Pending");
  await page.locator("#PINPUT3").click();
  await page.getByRole("checkbox", { name: "ALL", exact: true }).uncheck();
  await page.getByRole("checkbox", { name: "Discrimination" }).check();
  await page.keyboard.press("Escape");
  await press(page, "Go");
  // The earlier pick of Junk and New is dropped, and all series of the new data are listed.
  // Pending is missing because the filter excludes it.
  await expect(lines.getByRole("listitem")).toHaveText(["New", "Closed", "Junk"]);
  await expect(pivot.getByRole("group", { name: "Fields" }).getByRole("button")).toHaveText([
    "Location",
    "Discrimination",
  ]);
  // Category had been dragged to the columns. The narrowed data has no such field, so it must
  // vanish from the whole panel, not just from the list of fields.
  await expect(pivot.getByRole("button", { name: "Category" })).toHaveCount(0);
});

test("a printed dashboard names its company and holds the charts that were never scrolled to, but no menus", async ({
  page,
}) => {
  await signIn(page, "teamlead");
  await expect(page.locator("#PCHRT1 [data-chart] svg")).toBeVisible();
  const last = page.locator("#PCHRT8 [data-chart]");
  // A chart below the visible part is not drawn yet. Without this check the test would prove
  // nothing, since the drawing found after the switch to print might have been there all along.
  await expect(last).toBeEmpty();
  await page.emulateMedia({ media: "print" });
  await expect(last.locator("svg")).toBeVisible();
  await expect(page.locator("span").getByText("Norvale Head Office", { exact: true })).toBeVisible();
  await expect(page.locator("#sidebar-left")).toBeHidden();
});

test("a report with long headings is neither cut nor too small to read, on paper and on a phone", async ({
  page,
}) => {
  // Each case gives the medium, the page width, the number of headings and two names to alternate.
  // Long German words, Japanese text and up to 20 columns press on the width in different ways.
  for (const [media, width, count, ...names] of [
    ["print", 690, 4, "Diskriminierung", "Verbesserungsvorschlag"],
    ["print", 690, 8, "Diskriminierung", "Verbesserungsvorschlag"],
    ["print", 690, 20, "Diskriminierung", "Verbesserungsvorschlag"],
    ["print", 690, 20, "ハラスメントまたはいじめ", "安全"],
    ["screen", 320, 5, "Neu", "Geschlossen"],
  ] as const) {
    await page.emulateMedia({ media });
    await page.setViewportSize({ width, height: 1000 });
    // Even positions take the first name and odd ones the second: five headings from the last case
    // read Neu, Geschlossen, Neu, Geschlossen, Neu. The figures below them grow by 50, from 0 to
    // 200.
    const headings = Array.from({ length: count }, (_, i) => names[i % 2] ?? "");
    const table: PanelTable = [
      ["場所", ...headings],
      ["メインビルディングの一階", ...headings.map((_, i) => i * 50)],
    ];
    const words = { noRecords: "", languageTag: "de", data: "", selection: "" };
    // The report's markup is set straight into the page, so this test needs no sign-in and no
    // stored report.
    await page.setContent(writeHtml({ title: "", subtitle: "", words, sections: [{ table }] }));
    expect(await cutTables(page), `${count} headings on ${media}`).toBe(0);
    const type = await page
      .locator("table")
      .evaluate((table) => Number.parseFloat(getComputedStyle(table).fontSize));
    // Smaller type is one way to make a table fit, so the fit alone is not enough: the computed
    // size must also stay above 8 pixels.
    expect(type).toBeGreaterThan(8);
  }
});

test("an administrator arranges a new project's page and uploads a page that works as one", async ({
  page,
}) => {
  await signIn(page, "admin.k");
  // The name serves as both code and name of the project, and later finds it in two lists, so it
  // must differ from run to run.
  const name = uniqueName();
  const { countryList = [] } = await call(page, "restAdminWsUrl", "countryForVoxtrel", {});
  const added = await call(page, "restAdminWsUrl", "saveClientProject", {
    mode: 8,
    country: countryList[0]?.countryId ?? 0,
    language: 1,
    timeZoneId: "Europe/London",
    clientcode: "Kestrin Services Ltd",
    clientname: "KESTRIN Services Ltd",
    projectcode: name,
    projectname: name,
    emergencyContactNumber: "12345678",
    ...({ otpAuthFlag: "N", escaltionFlag: "Y", surveyFlag: "N", junkEmailFlag: "Y" } as const),
  });
  expect(added.responseCode).toBe(100);
  await page.goto("/CVoxtrelApp/pages/configpage");
  await page.locator("#selProjectId").selectOption({ label: name });
  const form = await openCharts(page);
  await page.getByRole("button", { name: /^Chart 2/ }).click();
  const upload = (name: string, content: string) =>
    form
      .locator("input[type=file]")
      .setInputFiles({ name, mimeType: "text/html", buffer: Buffer.from(content) });
  await upload("notes.txt", "x");
  await dismiss(page, "Only IMAGE or HTML files are allowed.");
  // The page reports on its own surroundings. Reading the session storage or the parent's title
  // throws when the frame is kept apart from the dashboard, and the catch then writes "Apart".
  // Submitting the form adds ", counted", which shows that scripts and forms work. One press on
  // Count therefore leaves "Apart, counted" in the paragraph.
  await upload(
    "plan.html",
    `<p></p><a href="/CVoxtrelApp/index" target="_self">Sign in</a><a href="#end">End</a><i id="end"></i>
    <form><button>Count</button></form>
    <script>
      const say = (text) => document.querySelector("p").append(text);
      try { say(sessionStorage.length + parent.document.title) } catch { say("Apart") }
      document.querySelector("form").onsubmit = (event) => { event.preventDefault(); say(", counted") };
    </script>`,
  );
  await form.getByLabel("Graph Type", { exact: true }).selectOption("HTML");
  await form.getByRole("button", { name: "More" }).click();
  await page.getByLabel("Maximum Value").fill("40");
  await press(page, "Set Values");
  await page.getByRole("button", { name: /^Chart 2/ }).hover();
  await page.mouse.down();
  const first = await page.getByRole("button", { name: /^Chart 1/ }).boundingBox();
  // The target is 200 pixels above the top edge of Chart 1, so Chart 2 is carried past it and
  // becomes the first.
  await page.mouse.move((first?.x ?? 0) + 80, (first?.y ?? 0) - 200, { steps: 10 });
  await page.mouse.up();
  await expect(form.getByRole("heading").first()).toContainText("Chart 2");
  // The library swallows the click that follows a drag.
  await expect(async () => {
    // Each attempt allows three seconds for the answer to appear, then the block starts over with
    // another Enter.
    await page.locator("#btnSave").press("Enter");
    await expect(page.locator("#responseModel")).toBeVisible({ timeout: 3000 });
  }).toPass();
  await dismiss(page, "Page Configuration updated successfully.");
  const width = form.getByLabel("Width");
  const before = await width.inputValue();
  // The trial width goes first and the former one second, so the page ends with the width it had
  // and both saves carry a real change.
  for (const value of ["33", before]) {
    await width.fill(value);
    const sending = page.waitForRequest("**/updateConfigPageTitlesList");
    await press(page, "Save");
    // The file went with the first save: a colleague may have replaced it since.
    expect((await sending).postData()).not.toContain("plan.html");
    await dismiss(page, "Page Configuration updated successfully.");
  }
  await press(page, "Go");
  // Go loads the configuration anew, so the chart forms have to be opened again. The width and the
  // maximum read afterwards are the stored ones.
  await openCharts(page);
  await expect(width).toHaveValue(before);
  await form.getByRole("button", { name: "More" }).click();
  await expect(page.getByLabel("Maximum Value")).toHaveValue("40");

  await page.goto("/CVoxtrelApp/pages/thrumwell");
  await page.locator("#projectId").selectOption({ label: `${name} - 0` });
  // Chart 2 was dragged to the front, so its uploaded page is expected in the first panel.
  const frame = page.locator("#allChartContainer > :first-child iframe");
  const plan = frame.contentFrame();
  await plan.getByRole("button", { name: "Count" }).click();
  // This jump must stay within the uploaded page. If it loaded the frame anew, ", counted" would
  // be missing from the paragraph checked below.
  await plan.getByRole("link", { name: "End" }).click();
  // The link names _self as its target, yet it is expected to open a tab of its own instead of
  // replacing the page in the frame.
  const tab = page.waitForEvent("popup");
  await plan.getByRole("link", { name: "Sign in" }).click();
  // The entry page goes on with the session of this browser.
  await expect((await tab).getByRole("heading", { name: "Dashboard" })).toBeVisible();
  await expect(plan.locator("p")).toHaveText("Apart, counted");
  // Opened by its address, it would pass for a page of ours.
  const opened = await page.request.get((await frame.getAttribute("src")) ?? "", {
    headers: { "sec-fetch-dest": "document" },
  });
  expect(opened.status()).toBe(403);
});

test("reports run in four formats, and the plant's dashboard shows its daily cash", async ({ page }) => {
  await signIn(page, "admin");
  const output = page.locator("#reportOutputIframe").contentFrame();
  const groups = page.locator("#projectGroupId option");
  await expect(groups).toHaveCount(2);
  await page.locator("#projectId").selectOption("22");
  await expect(output.getByRole("cell", { name: "Total" })).toBeVisible();
  // Choosing a project narrows the list of groups from two to one. The wait for two beforehand
  // makes sure that the list was filled and has really changed.
  await expect(groups).toHaveCount(1);
  const cash = await downloaded(page, () => press(page, "Export"));
  expect(rowsOf(cash)[0]).toEqual(["Payment Method", "Payments", "Amount"]);

  await page.goto("/CVoxtrelApp/pages/reports");
  await press(page, "Show Report");
  await dismiss(page, "Please select Category.");
  await page.locator("#parentReportList").selectOption({ label: "Statistics" });
  await page.locator("#reportList").selectOption({ label: "Concerns by Location" });
  await page.locator("#startDate").fill("1/5/2025");
  await press(page, "Show Report");
  await expect(output.getByRole("cell", { name: "Main building" })).toBeVisible();
  // Every format is recognised by how its file begins: an xlsx file is a ZIP archive and starts
  // with PK, a PDF with %PDF, and the CSV with a byte order mark before its headings. Only as many
  // characters as the expected start has are compared, 13 for the CSV.
  for (const [format, ending, start] of [
    ["X", "xlsx", "PK"],
    ["C", "csv", "\ufeffLocation,New"],
    ["P", "pdf", "%PDF"],
  ] as const) {
    await page.locator("#exportFormat").selectOption(format);
    // A browser that can show PDF files might open the report instead of saving it. With this
    // property set to false the PDF is expected as a download like the others.
    await page.evaluate(() =>
      Object.defineProperty(navigator, "pdfViewerEnabled", { value: false, configurable: true }),
    );
    const { name, bytes } = await downloaded(page, () => press(page, "Show Report"));
    expect([name, bytes.toString().slice(0, start.length)]).toEqual([
      `Concerns_by_Location.${ending}`,
      start,
    ]);
  }
});

test("a manager opens a custom report; a team lead is sent away, but has chart settings", async ({
  page,
  browser,
}) => {
  await signIn(page, "manager");
  await page.goto("/CVoxtrelApp/pages/viewReport");
  await press(page, "Go");
  await expect(page.getByText("Please select report.")).toBeVisible();
  await page.locator("#reportList").fill("year");
  await page.getByRole("option", { name: "The Year in Review" }).click();
  await press(page, "Go");
  await expect(
    page.locator("#reportOutputIframe").contentFrame().getByRole("heading", { name: "Location" }),
  ).toBeVisible();

  const other = await browser.newPage();
  await signIn(other, "teamlead");
  // The team lead is sent on while this page loads, which could interrupt a goto that waits for
  // the load to finish. Returning at the commit leaves the waiting to the next line.
  await other.goto("/CVoxtrelApp/pages/viewReport", { waitUntil: "commit" });
  await other.waitForURL("**/page-not-found");
  await open(other, "configureChartPage");
  await expect(other.getByLabel("Chart Type: Message status")).toBeVisible();
  const height = other.getByLabel("Height: Message status");
  const before = await height.inputValue();
  // The former height is saved last, so the reload must show it and not 333.
  for (const value of ["333", before]) {
    await height.fill(value);
    await press(other, "Save");
    await dismiss(other, "Thrumwell Updated Successfully");
  }
  await other.reload();
  await expect(height).toHaveValue(before);
});

test.describe("when the figures do not come", () => {
  test.use({ expectedErrors: [/loadBqThrumwellGraphs/] });
  test("the dashboard says so and asks again", async ({ page }) => {
    // Set before the sign-in, because the dashboard asks for its figures right after it. The route
    // fails a single request, so Refresh gets a real answer.
    await page.route("**/loadBqThrumwellGraphs", (route) => route.abort(), { times: 1 });
    await signIn(page, "manager");
    await expect(page.getByText("This could not be loaded.")).toBeVisible();
    await press(page, "Refresh");
    await expect(page.locator("#PCHRT1 svg")).toBeVisible();
  });
});

test.describe("when the answer to a save is lost", () => {
  test.use({ expectedErrors: [/ERR_FAILED/] });
  test("a width that is changed back is stored, and what a colleague has changed since stays", async ({
    page,
    browser,
  }) => {
    // Opens the chart forms, selects Chart 2 and returns the section that holds its fields.
    // Without an argument it works on the test's own page.
    const openChart = async (on = page) => {
      const charts = await openCharts(on);
      await on.getByRole("button", { name: /^Chart 2/ }).click();
      return charts;
    };
    const colleague = await browser.newPage();
    for (const on of [colleague, page]) {
      await signIn(on, "admin.k");
      await on.goto("/CVoxtrelApp/pages/configpage");
    }
    // Both forms are filled before anyone saves, so each side starts from the same stored values
    // and knows nothing of the other's change.
    const [theirs, own] = [await openChart(colleague), await openChart()];
    const width = own.getByLabel("Width");
    const before = await width.inputValue();
    await loseAnswer(page, "updateConfigPageTitlesList");
    await width.fill("33");
    await press(page, "Save");
    await dismiss(page, "Network Connectivity is UnAvailable");
    await theirs.getByLabel("Height").fill("411");
    await press(colleague, "Save");
    await dismiss(colleague, "Page Configuration updated successfully.");
    // The page cannot know whether 33 was stored. Compared with the width first loaded, this value
    // looks unchanged; a save that left it out for that reason could leave 33 in place.
    await width.fill(before);
    await press(page, "Save");
    await dismiss(page, "Page Configuration updated successfully.");
    await press(page, "Go");
    await openChart();
    await expect(width).toHaveValue(before);
    // The own page still held the height from before the colleague's save. Sending it along with
    // the width would have overwritten 411.
    await expect(own.getByLabel("Height")).toHaveValue("411");
  });
});
