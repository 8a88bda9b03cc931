/*
 * Turns the concerns and payments of a selection into tables and tells which table stands behind
 * which report. A caller looks up a key in one of the maps at the end and calls the `run` it
 * finds, or passes the datasets of a custom report to `counted`. What comes back has the headings
 * as its first row, then the records, then a total where `hasTotal` is set, and the writers rely
 * on that order. The order of the map entries matters too, because the listing numbers reports by
 * position.
 */
import { and, between, desc, eq, inArray, sql } from "drizzle-orm";
import { isIn } from "../../case-inbox/shared";
import { dayOfReport, shownReporterName } from "../../concerns/shared";
import type { Db } from "../../core/database";
import { shownMoment } from "../../core/dates";
import { assertExportable, maxExportRows } from "../../files/generated";
import { shownDate } from "../../files/spreadsheets";
import { project } from "../../tables/clients";
import { concern } from "../../tables/concerns";
import { customerPayment } from "../../tables/customers";
import { account, person } from "../../tables/people";
import { figuresOf } from "../datasets";
import { isSelected, type Selection } from "../selection";
import { type PanelTable, sum } from "../shape";
import type { Words } from "../texts";

export interface ReportTable {
  table: PanelTable;
  /** The last row sums up the others. */
  hasTotal?: boolean;
  /** How many decimals the numbers of each column have, where they are not whole. */
  decimals?: number[];
  /**
   * Replaces the point that `toFixed` writes; a table that leaves it out keeps the point.
   */
  decimalSign?: string;
}

interface Report {
  name: keyof Words;
  /** The id of its category. */
  parent?: number;
  /** Longer texts than `maxText` are cut. */
  run(db: Db, selection: Selection, maxText: number): Promise<ReportTable>;
}

/** A dataset with the sums of its rows and its columns. */
export const counted =
  (dataset: string) =>
  async (db: Db, selection: Selection): Promise<ReportTable> => {
    // One dataset is asked for, so the first value is the whole answer. If none comes back, the
    // defaults lead to a table of headings without rows.
    const [{ heading, series, rows } = { heading: "", series: [], rows: [] }] = (
      await figuresOf(db, selection, [dataset])
    ).values();
    const { total } = selection.words;
    // One sum for each series, where a missing value counts as 0. Rows of [2, 1] and [0, 3] give
    // [2, 4], and the total row then ends in 6.
    const sums = series.map((_, i) => sum(rows.map(({ values }) => values[i] ?? 0)));
    // When everything adds up to 0 the rows go as well, so the HTML writer shows its text for no
    // records instead of a table of zeros.
    const all = sum(sums) > 0 ? [...rows, { label: total, values: sums }] : [];
    return {
      table: [
        [heading, ...series.map(({ label }) => label), total],
        ...all.map(({ label, values }) => [label, ...values, sum(values)]),
      ],
      hasTotal: true,
    };
  };

async function concernList(db: Db, selection: Selection, maxText: number): Promise<ReportTable> {
  const { words, languageId } = selection;
  const rows = await db
    .select({
      id: concern.id,
      createdAt: concern.createdAt,
      day: sql<string>`${dayOfReport}`,
      timeZone: project.timeZone,
      reporter: shownReporterName(languageId),
      categoryId: concern.categoryId,
      locationId: concern.locationId,
      status: concern.status,
      text: sql<string>`case when length(${concern.text}) > ${maxText}
        then left(${concern.text}, ${maxText}) || '…' else ${concern.text} end`,
    })
    .from(concern)
    .innerJoin(account, eq(account.id, concern.reporterId))
    .innerJoin(project, eq(project.id, concern.projectId))
    .where(and(isIn(selection), isSelected(selection)))
    .orderBy(desc(concern.createdAt), desc(concern.id))
    .limit(maxExportRows + 1);
  // The query asks for one row beyond `maxExportRows`. Without that extra row, a list cut at the
  // limit would look like a complete one.
  assertExportable(rows.length);
  // Labels come from the entries of the selection, so an id that is not among them leaves its cell
  // empty.
  const [categories, locations] = [selection.chosenCategories, selection.chosenLocations].map(
    (entries) => new Map(entries.map(({ id, label }) => [id, label])),
  );
  return {
    table: [
      [words.number, words.date, words.reporter, words.category, words.location, words.status, words.comment],
      ...rows.map(({ id, createdAt, day, timeZone, reporter, categoryId, locationId, status, text }) => [
        id,
        shownDate(shownMoment(createdAt, "date", { languageId, timeZone }), day),
        reporter,
        categories?.get(categoryId) ?? "",
        locations?.get(locationId) ?? "",
        words[status],
        text,
      ]),
    ],
  };
}

/**
 * Needs both days, which count as part of the range. `getReportData` refuses a selection that
 * lacks one before it gets here.
 */
async function cash(db: Db, { projects, from = "", to = "", words }: Selection): Promise<ReportTable> {
  const rows = await db
    .select({
      method: customerPayment.method,
      count: sql<number>`count(*)::int`,
      cents: sql<number>`(sum(${customerPayment.amount}) * 100)::float8`,
    })
    .from(customerPayment)
    .innerJoin(person, eq(person.id, customerPayment.personId))
    .where(and(inArray(person.projectId, projects), between(customerPayment.paidOn, from, to)))
    .groupBy(customerPayment.method)
    .orderBy(customerPayment.method);
  // Amounts are added up as cents and divided by 100 in the cells, since fractions such as 0.1 and
  // 0.2 do not add up exactly.
  const total = {
    method: words.total,
    count: sum(rows.map((row) => row.count)),
    cents: sum(rows.map((row) => row.cents)),
  };
  const all = rows.length > 0 ? [...rows, total] : [];
  // With two decimals, 1250 cents become 12.5 and are shown as "12.50". The sign is the second
  // character of 0.5 as the language writes it, so "0,5" gives a comma and "12,50".
  return {
    table: [
      [words.method, words.payments, words.amount],
      ...all.map(({ method, count, cents }) => [method, count, cents / 100]),
    ],
    hasTotal: true,
    decimals: [0, 0, 2],
    decimalSign: (0.5).toLocaleString(words.languageTag)[1],
  };
}

/**
 * `parent` of a report refers to these ids. None may be 0, because `listReports` takes 0 as the
 * request for the categories themselves.
 */
export const categories = [
  { id: 1, name: "statistics" },
  { id: 2, name: "records" },
] as const;

/** By the name that `reportXMLName` holds. */
export const reports = new Map<string, Report>([
  ["rpt_ConcernsByMonth.jrxml", { parent: 1, name: "byMonth", run: counted("categoryByMonth") }],
  ["rpt_ConcernsByLocation.jrxml", { parent: 1, name: "byLocation", run: counted("locationByStatus") }],
  ["rpt_ConcernList.jrxml", { parent: 2, name: "list", run: concernList }],
  ["rpt_PaymentsByMethod.jrxml", { parent: 2, name: "byMethod", run: cash }],
]);

/** What the dashboard runs for one day. */
export const dailyReports = new Map<string, Report>([
  ["rpt_Fernquist_DailyCashReport.jrxml", { name: "dailyCash", run: cash }],
  ["rpt_Fernquist_DailyCashReport_Export.jrxml", { name: "dailyCash", run: cash }],
]);

interface CustomReport {
  name: keyof Words;
  /** It covers a year; otherwise all time. */
  coversYear?: boolean;
  /**
   * Names separated by commas, handed to `selectionOf` as they stand.
   */
  statuses?: string;
  /**
   * The page shows them in this order, each dataset summed up by `counted`.
   */
  sections: [title: keyof Words, dataset: string][];
}

/** Pages of this service, by the last piece of their address. */
export const customReports = new Map<string, CustomReport>([
  [
    "year-in-review",
    {
      name: "yearInReview",
      coversYear: true,
      sections: [
        ["month", "typeByMonth"],
        ["category", "categoryByStatus"],
        ["location", "byLocation"],
      ],
    },
  ],
  [
    "open-concerns",
    {
      name: "open",
      statuses: "New,Pending",
      sections: [
        ["category", "categoryByStatus"],
        ["location", "locationByStatus"],
      ],
    },
  ],
]);
