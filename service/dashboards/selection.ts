import { and, asc, eq, gte, inArray, lt, lte, sql } from "drizzle-orm";
import type { Place, WantedCategoryType } from "../../contract/dashboards";
import { orEmpty } from "../../contract/panels";
import { type Inbox, inboxOf, statuses } from "../case-inbox/shared";
import { dayOfReport, isVisibleCategory } from "../concerns/shared";
import { type Db, isOneOf } from "../core/database";
import { parseDay, todayIn } from "../core/days";
import { Refusal } from "../core/refusal";
import { withValues } from "../core/text";
import { shownLabel } from "../lookup-lists/shared";
import type { Caller } from "../requests/caller";
import { project } from "../tables/clients";
import { type ConcernStatus, concern } from "../tables/concerns";
import type { concernTally } from "../tables/dashboards";
import { category, incidentLocation } from "../tables/lookup-lists";
import { earlier } from "./calendar";
import { type Words, wordsIn } from "./texts";

type CategoryType = "Positive" | "Negative";

export interface Entry {
  id: number;
  label: string;
  place: Place;
}

/** Which concerns are counted, and what things are called. Days are YYYY-MM-DD. */
export interface Selection extends Inbox {
  /** Their names, and how many they are where the organisation has others. */
  companies: string;
  chosenCategories: (Entry & { type: CategoryType })[];
  chosenLocations: Entry[];
  /** Their ids, where a page has narrowed the list: thousands of ids slow a query down. */
  onlyCategories?: number[];
  onlyLocations?: number[];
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

interface Asked {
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

function rangeOf({ fromDate, toDate }: Pick<Asked, "fromDate" | "toDate">) {
  const [from, to] = [dayOf(fromDate), dayOf(toDate)];
  if (from && to && from > to)
    throw new Refusal(400, "The start date must not be after the end date.", {
      messageKey: "chart_reversedDates",
    });
  return { from, to };
}

/** Nothing is counted after today, so a range ends there, unless it begins later. */
const untilToday = ({ from = "", to }: ReturnType<typeof rangeOf>, today: string) =>
  to && from <= today ? earlier(to, today) : to;

const isAll = (sent = "-1") => sent === "-1";

function among(sent = "-1") {
  const listed = new Set(sent.split(",").map((id) => id.trim()));
  return (id: string | number) => isAll(sent) || listed.has(String(id));
}

/** Inactive entries as well, here and among the locations: older concerns have them. */
async function categoriesOf(db: Db, caller: Caller, languageId: number) {
  const found = await db
    .select({
      id: category.id,
      label: shownLabel("category", category, languageId),
      type: category.type,
      isVisible: sql<boolean>`${isVisibleCategory(caller) ?? true}`,
    })
    .from(category)
    .where(eq(category.clientId, caller.clientId))
    .orderBy(asc(category.type), asc(category.id));
  const negatives = found.filter((one) => one.type === "Negative").length;
  return found
    .map((one, amongAll) => {
      const amongType = one.type === "Negative" ? amongAll : amongAll - negatives;
      return { ...one, place: { amongAll, amongType, type: one.type } };
    })
    .filter(({ isVisible }) => isVisible);
}

async function locationsOf(db: Db, clientId: number, languageId: number) {
  const found = await db
    .select({ id: incidentLocation.id, label: shownLabel("location", incidentLocation, languageId) })
    .from(incidentLocation)
    .where(eq(incidentLocation.clientId, clientId))
    .orderBy(asc(incidentLocation.id));
  return found.map((one, amongAll) => ({ ...one, place: { amongAll } }));
}

/** An organisation's first company has its name, and would pass for all of them. */
function headingOf(projects: { name: string }[], all: number, { ofCompanies }: Words) {
  const names = projects
    .map(({ name }) => name)
    .join(", ")
    .slice(0, 30_000);
  const count = projects.length;
  return count < all ? `${names} ${withValues(ofCompanies, { count, all })}` : names;
}

/** The concerns of the caller's own inbox, narrowed to what a page asks for. */
export async function selectionOf(db: Db, caller: Caller, asked: Asked): Promise<Selection> {
  const { languageId, categoryType = "-1" } = asked;
  const range = rangeOf(asked);
  const inbox = await inboxOf(db, caller, caller.userId, asked.projectId, categoryType);
  const projects = await db
    .select({ name: project.name, timeZone: project.timeZone })
    .from(project)
    .where(inArray(project.id, inbox.projects))
    .orderBy(asc(project.name));
  const [isCategory, isLocation] = [among(asked.categories), among(asked.locations)];
  const chosenCategories = (await categoriesOf(db, caller, languageId)).filter(
    (one) => isCategory(one.id) && [one.type, "-1"].includes(categoryType),
  );
  const chosenLocations = (await locationsOf(db, caller.clientId, languageId)).filter(({ id }) =>
    isLocation(id),
  );
  const zones = new Set(projects.map(({ timeZone }) => timeZone));
  const today = [...zones].map(todayIn).sort().at(-1) ?? todayIn("UTC");
  const allCompanies = await db.$count(project, eq(project.clientId, caller.clientId));
  const words = await wordsIn(db, languageId);
  return {
    ...inbox,
    // Figures cover whole companies.
    escalatedFrom: undefined,
    from: range.from,
    to: untilToday(range, today),
    companies: headingOf(projects, allCompanies, words),
    chosenCategories,
    chosenLocations,
    onlyCategories: isAll(asked.categories) ? undefined : idsOf(chosenCategories),
    onlyLocations: isAll(asked.locations) ? undefined : idsOf(chosenLocations),
    statuses: statuses.filter(among(asked.statuses)),
    today,
    languageId,
    words,
  };
}

const idsOf = (entries: { id: number }[]) => entries.map(({ id }) => id);

/** Whether a concern, or what is counted of some, is of the chosen categories and locations. */
export const isChosen = (
  { onlyCategories, onlyLocations }: Selection,
  { categoryId, locationId }: typeof concern | typeof concernTally,
) =>
  and(
    onlyCategories && isOneOf(categoryId, onlyCategories),
    onlyLocations && isOneOf(locationId, onlyLocations),
  );

/** The conditions of a selection on `concern` itself, beside those of its inbox. */
export const isSelected = (selection: Selection) => {
  const { from, to } = selection;
  return and(
    isChosen(selection, concern),
    // The rough bounds hold in every zone, and spare most rows the exact ones.
    from ? and(gte(concern.createdAt, sql`${from}::date - 2`), gte(dayOfReport, from)) : undefined,
    to ? and(lt(concern.createdAt, sql`${to}::date + 3`), lte(dayOfReport, to)) : undefined,
  );
};
