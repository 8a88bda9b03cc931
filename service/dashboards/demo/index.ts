/*
 * Builds the demo's dashboards on top of the settled concerns: a second project group whose
 * dashboard is a gallery of charts, and one more row shown in group 32. The gallery becomes rows
 * through chartRows and dashboardRows, and addRows stores them. The later steps look those rows up
 * by title code or file name to show the contacts and attach two files, so the rows must be in
 * first.
 */
import { readFileSync } from "node:fs";
import { and, eq } from "drizzle-orm";
import { type Db, single } from "../../core/database";
import { projectGroup } from "../../tables/clients";
import { pageRow, pageRowFile } from "../../tables/dashboards";
import { type Chart, chartRows, colors, dashboardRows, defaultRows } from "../default-rows";
import { addRows, changeRow } from "../rows";
import { addSettledConcerns } from "./concerns";

const byType = { graphColor: colors.byType };
const byStatus = { graphColor: colors.byStatus };
/**
 * Holds three colours in spite of its name, as comma-separated text, while byType and byStatus
 * carry JSON with a positive and a negative list.
 */
const twoColors = { graphColor: "#c4553f,#0f6478,#e8963a," };

/**
 * chartRows numbers the panels by their place here, from PCHRT1 to PCHRT26, so an insertion
 * renumbers those after it. The widths fill rows of 100, such as 34 + 33 + 33. The optional last
 * element overrides what chartRows sets, as chartType IMAGE does for DYNAMIC.
 */
const gallery: Chart[] = [
  ["Issues raised", "typeByMonth", "BAR", 50, { ...twoColors, axisXLable: "Month", axisYLable: "Concerns" }],
  ["Where did this happen", "byLocation", "HORIZONTALBAR", 50, twoColors],
  ["Issues raised", "typeByMonth", "LINE", 34, { ...twoColors, animation: true }],
  ["Overview by class", "byCategory", "PIE", 33],
  ["Message status", "byStatus", "DONUT", 33, byStatus],
  ["Issues raised", "receivedByMonth", "AREA", 50],
  ["Uploads by category", "categoryByMonth", "STACKBAR", 50, byType],
  ["Location", "locationByStatus", "HORIZONTALSTACKBAR", 50, byStatus],
  ["Uploads by category", "categoryByMonth", "BUBBLE", 50, { axisXLable: "Month", axisYLable: "Category" }],
  ["Issues raised", "byCategory", "WORDCLOUD", 50, { chartType: "IMAGE" }],
  ["Overview by class", "categoryByStatus", "GRID", 50],
  ["Location", "byLocation", "PROPERTYGRID", 50],
  ["Message status", "byStatus", "GAUGE", 50],
  ["Issues raised", "typeByMonth", "COMBO", 50, twoColors],
  ["Where did this happen", "byLocation", "TREE", 50],
  ["Where did this happen", "byLocation", "FPIE", 50],
  ["Uploads by category", "categoryByMonth", "FBAR", 50, byType],
  ["Message status", "statusByMonth", "FLINE", 50],
  ["Issues raised", "typeByMonth", "FCOMBO", 50, twoColors],
  ["Overview by class", "categoryByStatus", "FDONUT", 34],
  ["Where did this happen", "byLocation", "FHORIZONTALBAR", 33, twoColors],
  ["Issues raised", "typeByMonth", "FAREA", 33, twoColors],
  ["Issues raised", "typeByMonth", "DUALAXISBAR", 100, twoColors],
  ["Location", "locationByCategory", "PIVOT", 100, { showHeight: 420 }],
  [
    "Graph",
    "",
    "BAR",
    50,
    { chartType: "IMAGE", imageFileName: "poster.png", alternateTitleName: "Speak up. We listen." },
  ],
  ["Graph", "", "BAR", 50, { chartType: "HTML", imageFileName: "promise.html" }],
];

const contacts = [
  ["Ethics Office", "ethics@norvale.example"],
  ["Human Resources", "people@norvale.example"],
  ["Safety Officer", "safety@norvale.example"],
  ["Works Council", "council@norvale.example"],
];

/** A second group of the head office with every graph type, the stat boxes, a picture and a page. */
async function addGallery(db: Db) {
  const values = { projectId: 21, name: "All graph types", htmlName: "defaultGeoMap.html" };
  const { id } = single(await db.insert(projectGroup).values(values).returning());
  // The spread keeps the default rows of the other two pages, and the later key replaces those of
  // the dashboard.
  await addRows(db, id, { ...defaultRows, Thrumwell: dashboardRows(chartRows("PCHRT", gallery)) });
  await changeRow(db, id, "PHDR", { shown: true });
  // dashboardRows makes PSTS1 to PSTS4 hidden, one for each of the four contacts; index 0 goes to
  // PSTS1.
  for (const [i, [titleDisplay, titleValue]] of contacts.entries())
    await changeRow(db, id, `PSTS${i + 1}`, { shown: true, titleDisplay, titleValue });
  for (const [name, contentType] of [
    ["poster.png", "image/png"],
    ["promise.html", "text/html; charset=utf-8"],
  ] as const) {
    // The file is attached to a panel's row, found by group and file name, so each name may stand
    // on just one row of the gallery.
    const ofFile = and(eq(pageRow.projectGroupId, id), eq(pageRow.imageFileName, name));
    const { rowId } = single(await db.select({ rowId: pageRow.id }).from(pageRow).where(ofFile));
    // Resolved beside this module, whatever the working directory is.
    const base64 = readFileSync(new URL(name, import.meta.url), "base64");
    await db.insert(pageRowFile).values({ rowId, contentType, base64 });
  }
}

export async function addDashboardDemo(db: Db) {
  await addSettledConcerns(db);
  await addGallery(db);
  await changeRow(db, 32, "SHRPT", { shown: true });
}
