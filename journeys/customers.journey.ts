/*
 * Walks through the customer screens: the search and a profile with its windows, energy loads, an
 * insurance claim, and the upkeep of segments. Values in sessionStorage tell some screens which
 * project, party or claim to show, so the tests set them and then open or reload the page. Two
 * tests also stand between page and services, changing answers or requests on the way; such routes
 * must be set before the page makes its calls.
 */
import type { Page } from "@playwright/test";
import { button, expectWindow, rows, searchCustomers } from "./customers";
import { expect, openAs, test } from "./people";
import { open } from "./screen";

/**
 * Finds a chart's line by its colour. The i in the selector ignores case, so #ffa500 counts as
 * #FFA500.
 */
const line = (page: Page, box: string, colour: string) =>
  page.locator(`${box} svg path[stroke="${colour}" i]`).first();

test("from the search to a profile and through every window", async ({ page }) => {
  await openAs(page, "admin", "customer-profile-details");
  await page.getByRole("link", { name: "Search", exact: true }).click();
  await expect(page.getByRole("heading", { name: "Customer Search" })).toBeVisible();
  // The search takes lower case and part of a number. Five rows fill a page, so the second page
  // begins with a further account, and page 999 is answered with no records.
  await searchCustomers(page, "Account Number", "ac-41");
  await expect(rows(page, "#tbodyGridData")).toHaveCount(5);
  await page.locator("#searchPagination").getByTitle("Next").click();
  await expect(rows(page, "#tbodyGridData").first()).toContainText("AC-410011");
  await page.locator("#pageNumber").fill("999");
  await button(page, "Go").click();
  await expect(page.locator("#tbodyGridData")).toContainText("No Record(s) Found");

  await searchCustomers(page, "Last Name", "abbott");
  await expect(page.locator("#searchPagination")).toContainText("From 1 To 10");
  await page.getByRole("link", { name: "Anna", exact: true }).click();
  await expect(page.locator("#dvPrsonalDetails")).toContainText(/Anna Abbott.*SSN: XXX-XX-\d{4}/);
  await expect(page.locator("#lblCPHDR3_IDKeyChain")).toHaveText("ID Key Chain");
  // Button, expected text and, where it differs from the button, the window's title; Boat opens a
  // window called Boat. Some patterns run label and value together, as in Count24, because the
  // texts join without a gap.
  const windows: [opener: string, text: string | RegExp, title?: string][] = [
    ["Account Info", "AC-410001", "Account Information"],
    ["Device & Plan", /Contract Length Month Count24/],
    ["Payment History", /\d{4}\d+\.\d\d/],
    ["Note History", /[A-Z]{3,4}-\d\d/],
    ["Alert History", /SMS|Email|Voice/],
    ["Score History", /Churn Rank\d/],
    ["Social Network", "Abbott", "Relatives Associates and Neighbours"],
    ["Third Party Data", "Household size"],
    ["Address", "Lives there since"],
    ["ADL", "Record number"],
    ["Aircraft", "Registration"],
    ["Boat", "Hull number"],
    ["Cell Phone Flag", "Cell phone"],
    ["Deceased", "Reported as deceased"],
    ["Email Address", "anna.abbott@"],
    ["Judgement Liens", "Tax lien"],
    ["Litigious Debtor", "Suits filed"],
    ["PAW", "Employer"],
    ["Phone", "Land line"],
    ["Professional Licenses", "Profession"],
    ["Property", /Owner|Tenant/],
    ["Relatives and Associates", "Abbott"],
    ["Reverse Phone", "Listed under"],
  ];
  for (const [opener, text, title = opener] of windows) await expectWindow(page, opener, title, text);

  // No customer is chosen again here, so the one opened before must carry over to this layout.
  await open(page, "customerProfileTavrel");
  await expect(page.locator("#customerProfileTableDiv")).toContainText(
    /Anna Abbott.*Address\d+-[\w ]+,[\w ]+,\w\w,\d{5},\w+/,
  );
  await open(page, "customerProfileSearch");
  await searchCustomers(page, "Account Number", "410010");
  // A click needs exactly one match in Playwright, so this also proves that the number finds a
  // single customer.
  await rows(page, "#tbodyGridData").getByRole("link").click();
  await expectWindow(page, "Device & Plan", "Device & Plan", "No Record(s) Found");
  await expectWindow(page, "Boat", "Boat", "No Record(s) Found");
});

test("only web addresses of the key-chain open, and only usable icons act", async ({ page, context }) => {
  await context.route("https://social.example/**", (route) => route.fulfill({ body: "profile" }));
  // The real answer is fetched and passed on with one change: the first key-chain entry gets a
  // script address in place of a web address. The second stays as it came and must be the one that
  // opens.
  await page.route("**/getCustomerProfileDetails", async (route) => {
    const answer = await (await route.fetch()).json();
    answer.socialMediaChain[0].membershipURL = "javascript:alert(1)";
    await route.fulfill({ json: answer });
  });
  const icon = (iconCode: string, isVisible: string) => ({
    iconCode,
    iconClassName: "icon_deviceplan",
    isVisible,
  });
  // Three icons come in and two buttons must come out: the first is shown but disabled, the
  // unknown one is left out, and the escaped ampersand reads as a plain one.
  const iconList = [icon("Account Info", "N"), icon("Unknown", "Y"), icon("Device &amp; Plan", "Y")];
  await page.route("**/getIconByClientId", (route) =>
    route.fulfill({ json: { responseCode: 100, iconList } }),
  );
  await openAs(page, "admin", "customerProfileSearch");
  await searchCustomers(page, "Email", "anna.abbott");
  await page.getByRole("link", { name: "Anna", exact: true }).click();
  await expect(page.locator("#iconByClientDivContainer button")).toHaveText([
    "Account Info",
    "Device & Plan",
  ]);
  await expect(button(page, "Account Info")).toBeDisabled();
  // The wait begins before the clicks; begun after them, it could miss a page that had already
  // opened. Both entries are clicked, and the two pages counted at the end are this one and a
  // single profile.
  const opened = context.waitForEvent("page");
  for (const i of [0, 1]) await page.getByRole("button", { name: "View Profile" }).nth(i).click();
  await expect(await opened).toHaveURL("https://social.example/facebook/anna_abbott");
  expect(context.pages()).toHaveLength(2);
});

test("an energy customer's loads, and the clusters of a season", async ({ page }) => {
  await openAs(page, "admin", "customer-profile-details-Brelton");
  await page.getByLabel("Plan Offer Type").selectOption("Fixed");
  await button(page, "Search").click();
  await rows(page, "#divGridData").first().getByRole("button").click();
  await expect(page.locator("#rightDivContentID")).toContainText("Plan Offer TypeFixed");
  await page.locator("#dvCluster1_0").scrollIntoViewIfNeeded();
  await expect(line(page, "#dvCluster1_2", "#FFA500")).toBeVisible();
  await expect(page.locator("#dvDailyLoadShape1 svg")).toBeVisible();
  // The day is kept because the test picks one without loads and then returns to it by typing. The
  // second chart must stay drawn meanwhile.
  const firstDay = await page.locator("#txtDate1").inputValue();
  await page.locator("#txtDate1").click();
  await page.getByRole("button", { name: /^25 January/ }).click();
  await expect(page.locator("#dvDailyLoadShape1")).toHaveText("No loads on this day");
  await expect(page.locator("#dvDailyLoadShape2 svg")).toBeVisible();
  await page.locator("#txtDate1").fill(firstDay);
  await expect(page.locator("#dvDailyLoadShape1 svg")).toBeVisible();

  await open(page, "cluster_details");
  await expect(page.locator("#clusterField1")).toHaveText(/Evening Peak\s+[\d.]+%/);
  // The season shows in the line's colour: the same chart has #FF6EC3 first and #4C8576 once
  // Spring is chosen.
  await expect(line(page, "#dvCluster1_0", "#FF6EC3")).toBeVisible();
  await page.getByRole("combobox", { name: "Season" }).selectOption("Spring");
  await expect(line(page, "#dvCluster1_0", "#4C8576")).toBeVisible();
  await page.locator("#dvCluster1_2").scrollIntoViewIfNeeded();
  await expect(page.locator("#dvCluster1_2")).toContainText("C&I");
});

test("the energy screen's layout follows the project's id", async ({ page }) => {
  // Only the head office has energy customers, so the requests go there.
  await page.route(/CustomerProfile\/\w+$|loadProjectGroups$/, (route) =>
    route.continue({ postData: { ...route.request().postDataJSON(), projectId: 21 } }),
  );
  await openAs(page, "admin", "customerProfile");
  // Project id, filters after Brand, a column, a heading and the number of buttons in a row. The
  // filters are matched in full and in order, so project 147 must show three labels, and its rows
  // have no button.
  const layouts = [
    [
      108,
      [
        "Customer Name",
        "Rate Range From",
        "Rate Range To",
        "Plan Offer Type",
        "Churn Level",
        "Consumption Level",
      ],
      "LDC Account Number",
      "Daily Load Shape",
      1,
    ],
    [
      114,
      ["Customer Name", "Email", "Industry", "Phone", "Load Factor"],
      "Company",
      "Predicted Load Shape",
      1,
    ],
    [147, ["Device Name", "IPD Sell-In"], "Distributor Email Address", "Daily Load Shape", 0],
  ] as const;
  for (const [projectId, filters, column, heading, links] of layouts) {
    // The id is stored before the screen opens, which then picks its layout by it. The routed
    // requests still go out with project 21, so the head office's customers fill the rows.
    await page.evaluate((id) => sessionStorage.setItem("sessionProjectId", String(id)), projectId);
    await open(page, "customer-profile-details-Brelton");
    await expect(page.locator("#teacherResponseDivId label:visible")).toHaveText(["Brand", ...filters]);
    await button(page, "Search").click();
    await expect(rows(page, "#divGridData")).toHaveCount(5);
    await expect(page.locator("#divGridData thead")).toContainText(column);
    await expect(page.locator("#divGridData")).toContainText("The first 30 are shown.");
    await expect(rows(page, "#divGridData").first().getByRole("button")).toHaveCount(links);
    await expect(page.locator("h2", { hasText: heading })).toBeVisible();
  }
});

test("a claim shows the party that was handed over, or the patient of the highest-scored", async ({
  page,
}) => {
  await openAs(page, "admin", "customerProfileDrumo");
  await expect(page.locator("#DrumoDetectionScore")).toContainText("Duplicate Billing912");
  await expect(rows(page, "#claimDataTable")).toHaveCount(2);
  await page.getByLabel("Party").selectOption("Provider");
  await expect(page.locator("#customerProfileTableDiv")).toContainText("Ashford Family Clinic");
  for (const [party, text] of Object.entries({
    PROVIDER: "Ashford Family Clinic",
    INSURED: "Insured ID #ID-",
    OTHER: "Supplemental Care",
  })) {
    await page.evaluate((code) => sessionStorage.setItem("profilePage", code), party);
    await page.reload();
    await expect(page.locator("#customerProfileTableDiv")).toContainText(text);
  }
  await page.evaluate(() => sessionStorage.setItem("claimDataId", "1"));
  await page.reload();
  await expect(page.locator("#page")).toContainText("Response FAIL...");
});

test("a segment is added, refused when doubled, renamed and deactivated", async ({ page }) => {
  // The brackets and quotes must come through as text, and the time keeps the name from clashing
  // with one of an earlier run.
  const name = `<Night> "Owls" ${Date.now()}`;
  // Carries an upload through to the Yes: insert for a new name, update for one being edited. The
  // hint follows the question mark without a space, and left empty it adds nothing to the check.
  const upload = async (typed: string, question: string, hint = "") => {
    await page.locator("#customerSegmentName").fill(typed);
    await button(page, "Upload").click();
    await expect(page.locator("#Confirm")).toContainText(
      `Do you want to ${question} customer segment ${typed} ?${hint}`,
    );
    await button(page, "Yes").click();
  };
  await openAs(page, "admin", "customer-segment");
  await upload(name, "insert new");
  await expect(page.locator("#customerSegmentName")).toHaveValue("");
  await upload(name, "insert new");
  await expect(page.locator("#responseMsgDisplay")).toHaveText("This name exists already.");
  await button(page, "OK").click();
  await button(page, "Search Customer Segment").click();
  await page.locator("#searchTextBox").fill(name.toUpperCase());
  await button(page, "Search").click();
  await button(page, `Edit: ${name}`).click();
  const hint = `Rules that name “${name}” will no longer find its customers. Please correct them.`;
  await upload(`${name} II`, "update", hint);
  // Searched for by another name, it would not be seen.
  await expect(page.locator("#searchTextBox")).toHaveValue("");
  // Pressing the Active button deactivates after a Yes. The segment then leaves the list and is
  // seen again, marked Inactive, once the box is ticked.
  await button(page, `Active: ${name} II`).click();
  await button(page, "Yes").click();
  await expect(button(page, `Active: ${name} II`)).toBeHidden();
  await page.locator("#isActiveCustomerSegment").check();
  await expect(button(page, `Inactive: ${name} II`)).toBeVisible();
  await button(page, "Search Customer Segment").click();
  await expect(button(page, "Edit: Deal Chaser")).toBeVisible();
});
