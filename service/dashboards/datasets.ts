/*
 * Turns raw counts into the figures of the dashboard's datasets. figuresOf takes the names it is
 * asked for, fetches the counts of each source once and hands them to the dataset's own function.
 * Most datasets are made by crossed from two Splits, one for the rows and one for the series. A
 * Split lists the members of its dimension and says by keyOf where a count belongs; a count whose
 * key matches no member is left out.
 */
import type { datasetNames } from "../../contract/panels";
import { statuses as allStatuses } from "../case-inbox/shared";
import type { Db } from "../core/database";
import { shownDay } from "../core/dates";
import { ShownValue, shownDate } from "../files/spreadsheets";
import { addDays, addMonths, earlier, later, monthsBetween } from "./calendar";
import { accountCounts, type Count, countedDays, dayCounts, monthCounts } from "./counts";
import { statusColors } from "./default-rows";
import type { Selection } from "./selection";
import { type Figures, placeOfType, type Series, sum } from "./shape";

/**
 * Period and count are what every source gives. Accounts have nothing more, and counts by day have
 * a category but no location or status.
 */
type Counted = Pick<Count, "period" | "count"> & Partial<Count>;

/** What counts are grouped by. */
interface Dimension {
  heading: string;
  /**
   * In the order in which they are shown, unless ranked. The key serves for matching and isn't
   * passed on to the figures.
   */
  members: (Omit<Series, "label"> & Pick<Figures["rows"][number], "label"> & { key: unknown })[];
  /**
   * Must give the same type as the members' keys, since both meet in a Map: the number 2024 would
   * not find the text "2024".
   */
  keyOf(count: Counted): unknown;
  /** Its rows are sorted by their totals. */
  isRanked?: boolean;
  isTimeline?: boolean;
}
type Split = (selection: Selection, counts: Counted[]) => Dimension;

/**
 * Pairs the text in the reader's language with the day itself, for spreadsheets. Months get a
 * format that leaves out the day.
 */
const shown = (day: string, form: "day" | "month", { languageId }: Selection) =>
  shownDate(shownDay(day, languageId, form), day, form === "month" ? "mmm yyyy" : undefined);

const category: Split = ({ words, chosenCategories }) => ({
  heading: words.category,
  members: chosenCategories.map(({ id, ...one }) => ({ key: id, ...one })),
  keyOf: (count) => count.category,
  isRanked: true,
});

const location: Split = ({ words, chosenLocations }) => ({
  heading: words.location,
  members: chosenLocations.map(({ id, ...one }) => ({ key: id, ...one })),
  keyOf: (count) => count.location,
  isRanked: true,
});

const status: Split = ({ words, statuses }) => ({
  heading: words.status,
  members: statuses.map((key) => {
    // The place is taken among all statuses and not among the chosen ones, so a status keeps its
    // colour when others are filtered out.
    const amongAll = allStatuses.indexOf(key);
    return { key, label: words[key], place: { amongAll, color: statusColors[amongAll] } };
  }),
  keyOf: (count) => count.status,
});

const type: Split = ({ words, chosenCategories }) => {
  // A count carries its category but no type, so the type is looked up through the chosen
  // categories. A type shared by several of them becomes one member.
  const types = new Map(chosenCategories.map(({ id, type }) => [id, type]));
  return {
    heading: words.type,
    members: [...new Set(types.values())].map((key) => ({
      key,
      label: words[key],
      type: key,
      place: placeOfType(key),
    })),
    keyOf: (count) => types.get(count.category ?? 0),
  };
};

/**
 * A single member whose key fits every count, so all of them land in one column.
 */
const total: Split = ({ words }) => ({
  heading: "",
  members: [{ key: 0, label: words.total }],
  keyOf: () => 0,
});

/** A range that begins long before the first count loses its empty years, but none of the months after them. */
function startOf(from: string | undefined, oldest: string) {
  // Cuts whole years, so the start keeps its month. From 2010-01 with a first count in 2013-05,
  // three years go and the range begins in 2013-01. A range that begins after the oldest count
  // stays as it is, and an open one begins at that count.
  const years = from ? Math.floor((monthsBetween(from, oldest) - 1) / 12) : 0;
  return from && years > 0 ? addMonths(from, years * 12) : (from ?? oldest);
}

/** Every month of the range, also the empty ones; above 36, the years from the first count to the last. */
const month: Split = (selection, counts) => {
  const { words, today } = selection;
  const periods = counts.map(({ period }) => period);
  // Without counts, the oldest period is today.
  const [oldest, newest] = [periods.reduce(earlier, periods[0] ?? today), periods.reduce(later, "")];
  const first = startOf(selection.from, oldest);
  // An open range ends today, or at the newest count if that is later.
  const length = monthsBetween(first, selection.to ?? later(newest, today));
  if (length <= 36) {
    // The keys have to equal the periods of the counts, which are the first days of months.
    const months = Array.from({ length }, (_, i) => addMonths(first, i));
    const members = months.map((key) => ({ key, label: shown(key, "month", selection) }));
    return { heading: words.month, members, keyOf: (count) => count.period, isTimeline: true };
  }
  const yearOf = (day: string) => Number(day.slice(0, 4));
  const firstYear = yearOf(later(first, oldest));
  // Counts from 2019 to 2023 give five rows. Without counts the length would be negative, and the
  // 1 keeps a single year.
  const years = Array.from({ length: Math.max(1, yearOf(newest) - firstYear + 1) }, (_, i) => firstYear + i);
  const members = years.map((key) => ({ key, label: new ShownValue(String(key), key, "0") }));
  return { heading: words.year, members, keyOf: (count) => yearOf(count.period), isTimeline: true };
};

const day: Split = (selection, counts) => {
  const [first, last] = countedDays(selection);
  // Starts from the last day, so a range without counts and without a beginning shows that one
  // day.
  const oldest = counts.reduce((oldest, { period }) => earlier(oldest, period), last);
  const members = [];
  // Days are texts of the form yyyy-mm-dd, which sort like dates, so `<=` is enough. Days without
  // counts get a row too, which keeps the timeline even.
  for (let key = startOf(first, oldest); key <= last; key = addDays(key, 1))
    members.push({ key, label: shown(key, "day", selection) });
  return { heading: selection.words.day, members, keyOf: (count) => count.period, isTimeline: true };
};

/** Sums counts into rows and series. Categories and locations without any are left out. */
const crossed =
  (rowsBy: Split, seriesBy: Split) =>
  (counts: Counted[], selection: Selection): Figures => {
    const [down, across] = [rowsBy(selection, counts), seriesBy(selection, counts)];
    // Serves to drop ranked series without counts. Unranked ones, such as statuses and types, stay
    // even if empty, so their columns don't shift.
    const counted = new Set(counts.filter(({ count }) => count > 0).map(across.keyOf));
    const series = across.members.filter(({ key }) => !across.isRanked || counted.has(key));
    const columns = new Map(series.map(({ key }, i) => [key, i]));
    // Every row starts with a zero for each series, so cells without a count are 0 and not
    // missing.
    const rows = new Map(
      down.members.map(({ key, label, place }) => [key, { label, place, values: series.map(() => 0) }]),
    );
    // A count of 4 for March and category 7, where 7 is the second series, adds 4 to values[1] of
    // the March row. Several counts may meet in one cell, as when locations aren't split.
    for (const count of counts) {
      const [values, i] = [rows.get(down.keyOf(count))?.values, columns.get(across.keyOf(count))];
      if (values && i !== undefined) values[i] = (values[i] ?? 0) + count.count;
    }
    const all = [...rows.values()];
    return {
      heading: down.heading,
      seriesHeading: across.heading,
      series: series.map(({ key: _, ...one }) => ({ ...one, label: String(one.label) })),
      rows: down.isRanked
        ? all.filter(({ values }) => values.some(Boolean)).sort((a, b) => sum(b.values) - sum(a.values))
        : all,
      isTimeline: down.isTimeline,
    };
  };

/** What came in, and how much of it is closed by now, unless closed concerns are left out. */
function receivedByMonth(counts: Counted[], selection: Selection): Figures {
  // Statuses aren't ranked, so no column is dropped, and the position in selection.statuses is
  // also the column.
  const figures = crossed(month, status)(counts, selection);
  const closed = selection.statuses.indexOf("Closed");
  // If Closed isn't among the statuses, its index is -1 and the second line is cut off. Otherwise
  // the values [5, 2, 3] with Closed in third place become [10, 3]. The 3 is part of the 10, so
  // adding both lines would count it twice.
  const lines = closed < 0 ? 1 : 2;
  const { received, closedByNow } = selection.words;
  return {
    ...figures,
    series: [{ label: received }, { label: closedByNow }].slice(0, lines),
    rows: figures.rows.map(({ label, values }) => ({
      label,
      values: [sum(values), values[closed] ?? 0].slice(0, lines),
    })),
    hasOwnTotal: true,
  };
}

/** How many accounts there were at the end of each period. */
function registeredUsers(counts: Counted[], selection: Selection): Figures {
  const { heading, members, keyOf } = month(selection, counts);
  // Compares texts, which works for first days of months and for four-digit years alike. Accounts
  // from before the range count too: with 5 from earlier, 2 in February and 1 in March, a range
  // from February shows 7 and 8.
  const upTo = (key: unknown) => counts.filter((count) => String(keyOf(count)) <= String(key));
  return {
    heading,
    series: [{ label: selection.words.accounts }],
    rows: members.map(({ key, label }) => ({ label, values: [sum(upTo(key).map(({ count }) => count))] })),
    isTimeline: true,
  };
}

/**
 * All three take the database and the selection, so figuresOf can call any of them by the name in
 * `source`.
 */
const sources = { months: monthCounts, days: dayCounts, accounts: accountCounts };

interface Dataset {
  source: keyof typeof sources;
  figures(counts: Counted[], selection: Selection): Figures;
}

/** By the name that a panel's `procedureName` holds. None may depend on who wrote a concern. */
const byName: Record<(typeof datasetNames)[number], Dataset> = {
  categoryByMonth: { source: "months", figures: crossed(month, category) },
  statusByMonth: { source: "months", figures: crossed(month, status) },
  typeByMonth: { source: "months", figures: crossed(month, type) },
  receivedByMonth: { source: "months", figures: receivedByMonth },
  categoryByDay: { source: "days", figures: crossed(day, category) },
  byStatus: { source: "months", figures: crossed(status, total) },
  byCategory: { source: "months", figures: crossed(category, type) },
  byLocation: { source: "months", figures: crossed(location, type) },
  categoryByStatus: { source: "months", figures: crossed(category, status) },
  locationByStatus: { source: "months", figures: crossed(location, status) },
  locationByCategory: { source: "months", figures: crossed(location, category) },
  registeredUsers: { source: "accounts", figures: registeredUsers },
};
/**
 * A Map finds the listed names and nothing else, while a plain object would also answer to
 * inherited ones such as "constructor".
 */
export const datasets = new Map(Object.entries(byName));

/** The figures of the datasets among these names. Each source is asked once, however many use it. */
export async function figuresOf(db: Db, selection: Selection, names: (string | null)[]) {
  const counts = new Map<Dataset["source"], Counted[]>();
  const found = new Map<string, Figures>();
  // Goes through the datasets and not through the names, so null and unknown names drop out, and a
  // name that several panels share is worked out once.
  for (const [name, { source, figures }] of datasets) {
    if (!names.includes(name)) continue;
    if (!counts.has(source)) counts.set(source, await sources[source](db, selection));
    found.set(name, figures(counts.get(source) ?? [], selection));
  }
  return found;
}
