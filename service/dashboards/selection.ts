import { asc, eq, inArray, sql } from "drizzle-orm";
import type { Place, WantedCategoryType } from "../../contract/dashboards";
import { orEmpty } from "../../contract/panels";
import { type Inbox, inboxOf, statuses } from "../case-inbox/shared";
import { visibleType } from "../concerns/shared";
import type { Db } from "../core/database";
import { parseDay, todayIn } from "../core/days";
import { Refusal } from "../core/refusal";
import { shownLabel } from "../lookup-lists/shared";
import { type Caller, isResponder } from "../requests/caller";
import { project } from "../tables/clients";
import type { ConcernStatus } from "../tables/concerns";
import { labelSet } from "../tables/languages";
import { category, incidentLocation } from "../tables/lookup-lists";

/** The screen texts that head reports, rows and columns, with their keys. */
const texts = {
  total: ["chart_total", "Total"],
  share: ["chart_share", "Share"],
  day: ["chart_day", "Day"],
  month: ["chart_month", "Month"],
  year: ["chart_year", "Year"],
  word: ["chart_word", "Word"],
  received: ["chart_received", "Received"],
  accounts: ["chart_accounts", "Users"],
  all: ["default_all", "All"],
  countedBy: ["chart_countedBy", "Counted by"],
  from: ["default_pinput1", "From Date"],
  to: ["default_pinput2", "To Date"],
  project: ["default_project", "Company"],
  category: ["default_category", "Category"],
  type: ["categoryType", "Category Type"],
  location: ["inbox_location", "Location"],
  status: ["default_status", "Status"],
  Positive: ["default_positive", "Positive"],
  Negative: ["default_negative", "Negative"],
  New: ["default_new", "New"],
  Pending: ["default_pending", "Pending"],
  Closed: ["default_closed", "Closed"],
  Junk: ["default_junk", "Junk"],
  noRecords: ["default_norecordsfount", "No Records Found"],
  reporter: ["inbox_reporter", "Speaker"],
  comment: ["default_commnent", "Comment"],
  number: ["report_number", "No."],
  date: ["report_date", "Date"],
  method: ["report_method", "Payment Method"],
  payments: ["report_payments", "Payments"],
  amount: ["report_amount", "Amount"],
  statistics: ["report_statistics", "Statistics"],
  records: ["report_records", "Records"],
  byMonth: ["report_byMonth", "Concerns by Month"],
  byLocation: ["report_byLocation", "Concerns by Location"],
  list: ["report_list", "List of Concerns"],
  byMethod: ["report_byMethod", "Payments by Method"],
  dailyCash: ["report_dailyCash", "Daily Cash Report"],
  yearInReview: ["report_year", "The Year in Review"],
  open: ["report_open", "Open Concerns"],
  languageTag: ["lang_meta", "en"],
} as const;
export type Words = Record<keyof typeof texts, string>;

export async function wordsIn(db: Db, languageId: number): Promise<Words> {
  const keys = Object.values(texts).map(([key]) => key);
  // One pass over the set: each "->>" would unpack all of it again.
  const [found] = await db
    .select({
      labels: sql<Record<
        string,
        string
      > | null>`(select jsonb_object_agg(key, value) from jsonb_each(${labelSet.labels}) where key in ${keys})`,
    })
    .from(labelSet)
    .where(inArray(labelSet.languageId, [languageId, 1]))
    .orderBy(sql`${labelSet.languageId} = 1`)
    .limit(1);
  const words = Object.entries(texts).map(([name, [key, english]]) => [
    name,
    found?.labels?.[key] ?? english,
  ]);
  return Object.fromEntries(words);
}

type CategoryType = "Positive" | "Negative";

export interface Entry {
  id: number;
  label: string;
  place: Place;
}

/** Which concerns are counted, and what things are called. Days are YYYY-MM-DD. */
export interface Selection extends Inbox {
  /** The caller may read the concerns themselves, not only their numbers. */
  mayRead: boolean;
  projectNames: string[];
  chosenCategories: (Entry & { type: CategoryType })[];
  chosenLocations: Entry[];
  statuses: ConcernStatus[];
  from?: string;
  to?: string;
  /** The latest among the projects' time zones. */
  today: string;
  /** A file has room for every day of the range. */
  hasAllDays?: boolean;
  languageId: number;
  words: Words;
}

export interface Asked {
  projectId: number;
  languageId: number;
  fromDate?: string;
  toDate?: string;
  categoryType?: WantedCategoryType;
  /** Ids joined by ",", or "-1" for all. */
  categories?: string;
  locations?: string;
  statuses?: string;
}

function dayOf(sent: string | undefined) {
  if (!orEmpty(sent)) return undefined;
  const day = parseDay(orEmpty(sent));
  if (!day) throw new Refusal(400, "Please enter dates as mm/dd/yyyy.", { messageKey: "chart_wrongDate" });
  return day;
}

export function rangeOf({ fromDate, toDate }: Pick<Asked, "fromDate" | "toDate">) {
  const [from, to] = [dayOf(fromDate), dayOf(toDate)];
  if (from && to && from > to)
    throw new Refusal(400, "The start date must not be after the end date.", {
      messageKey: "chart_reversedDates",
    });
  return { from, to };
}

function among(sent = "-1") {
  const listed = new Set(sent.split(",").map((id) => id.trim()));
  return (id: string | number) => sent === "-1" || listed.has(String(id));
}

/** Responders count what their inbox shows, a stakeholder the praise in the own project, a reporter nothing. */
export async function selectionOf(db: Db, caller: Caller, asked: Asked): Promise<Selection> {
  const { clientId, isStakeholder } = caller;
  const { languageId } = asked;
  const range = rangeOf(asked);
  const inbox = isStakeholder
    ? { clientId, projects: [caller.projectId] }
    : await inboxOf(db, caller, caller.userId, asked.projectId);
  const type = visibleType(caller, asked.categoryType);
  const projects = await db
    .select({ name: project.name, timeZone: project.timeZone })
    .from(project)
    .where(inArray(project.id, inbox.projects))
    .orderBy(asc(project.name));
  // Inactive entries as well: older concerns have them.
  const categories = await db
    .select({ id: category.id, label: shownLabel("category", category, languageId), type: category.type })
    .from(category)
    .where(eq(category.clientId, clientId))
    .orderBy(asc(category.type), asc(category.id));
  const locations = await db
    .select({ id: incidentLocation.id, label: shownLabel("location", incidentLocation, languageId) })
    .from(incidentLocation)
    .where(eq(incidentLocation.clientId, clientId))
    .orderBy(asc(incidentLocation.id));
  const [isCategory, isLocation] = [among(asked.categories), among(asked.locations)];
  const negatives = categories.filter((one) => one.type === "Negative").length;
  const placed = categories.map((one, amongAll) => {
    const amongType = one.type === "Negative" ? amongAll : amongAll - negatives;
    return { ...one, place: { amongAll, amongType, type: one.type } };
  });
  const zones = new Set(projects.map(({ timeZone }) => timeZone));
  return {
    ...inbox,
    // Figures cover whole companies.
    escalatedFrom: undefined,
    ...range,
    mayRead: isResponder(caller) && !isStakeholder,
    projectNames: projects.map(({ name }) => name),
    chosenCategories: placed.filter((one) => isCategory(one.id) && (type === "-1" || one.type === type)),
    chosenLocations: locations
      .map((one, amongAll) => ({ ...one, place: { amongAll } }))
      .filter(({ id }) => isLocation(id)),
    statuses: statuses.filter(among(asked.statuses)),
    today: [...zones].map(todayIn).sort().at(-1) ?? todayIn("UTC"),
    languageId,
    words: await wordsIn(db, languageId),
  };
}

export const idsOf = (entries: { id: number }[]) => entries.map(({ id }) => id);
