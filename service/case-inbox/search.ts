import { and, desc, eq, gte, inArray, lt, lte, or, type SQL, sql } from "drizzle-orm";
import type { AnyPgColumn } from "drizzle-orm/pg-core";
import { foldWords } from "../../contract/fold-words";
import { maxMatches } from "../../contract/search-limit";
import { anonymousName, dayOf, stakeholderWord } from "../concerns/shared";
import { type Db, isOneOf } from "../core/database";
import { prepared } from "../core/prepared";
import { contains, containsShort, writtenAs } from "../core/search";
import { containing } from "../core/text";
import { searchedLabel } from "../lookup-lists/shared";
import { beyondAscii, folded } from "../tables/columns";
import { type ConcernStatus, concern } from "../tables/concerns";
import { category, incidentLocation } from "../tables/lookup-lists";
import { account } from "../tables/people";
import { type Inbox, isIn } from "./inboxes";
import { type Beside, rangeBeside } from "./neighbours";
import { pageOf, type Range, statuses } from "./worklist";

/** What is asked for. Missing parts ask for everything. */
export interface Search {
  /** Each must be in what a row of the list shows, or be the concern's number. */
  anywhere: string[];
  /** Each must be in the report. */
  inText: string[];
  /** Each must be in the reporter's name. */
  inName: string[];
  concernId?: number;
  categoryId?: number;
  locationId?: number;
  /** Days as YYYY-MM-DD, both included. */
  firstDay?: string;
  lastDay?: string;
}

/** Two plans with the same result: using the indexes of words and days, or scanning the concerns in list order. */
type Plan = "index" | "scan";

/** The index of words holds groups of three letters or digits, and for other scripts pairs of signs. */
function holds(word: string, plan: Plan): SQL {
  const byReading = sql`position(${folded(word)} in ${concern.searchText}) > 0`;
  if (plan === "scan") return byReading;
  if (/[\p{L}\p{N}]{3}/u.test(word)) return contains(concern.searchText, word);
  // East Asian signs. Folding makes ASCII of a few, and one sign of "か" with a mark of its own.
  const isPair = /^[\u{3000}-\u{10ffff}]{2}$/u.test(foldWords(word));
  return isPair ? sql`(${byReading} and ${containsShort(beyondAscii(concern.searchText), word)})` : byReading;
}

interface Named {
  word: string;
  kind: "reporter" | "anonymous" | "stakeholder" | "category" | "location";
  id: number;
}

const namesHolding = prepared((db, clientId: number, languageId: number) => {
  const part = (
    kind: Named["kind"],
    table: typeof account | typeof category | typeof incidentLocation,
    name: SQL,
  ) =>
    sql`select ${kind}::text as kind, ${table.id} as id from ${table}
      where ${table.clientId} = ${clientId} and ${name} like asked.pattern`;
  return (
    db
      .select({ word: sql<string>`word`, kind: sql<Named["kind"]>`kind`, id: sql<number>`id` })
      // "offset 0" has each pattern folded once, and not for each name.
      .from(sql`(select word, ${folded(sql`pattern`)} as pattern
        from unnest(${sql.placeholder("words")}::text[], ${sql.placeholder("patterns")}::text[]) typed (word, pattern)
        offset 0) asked,
      lateral (${part("reporter", account, sql`${account.searchName}`)}
        union all select 'reporter', ${account.id} from ${account}
          where ${account.clientId} = ${clientId} and lower(${account.loginName}) = lower(trim(asked.word, '()'))
        union all ${part("category", category, searchedLabel("category", category, languageId))}
        union all ${part("location", incidentLocation, searchedLabel("location", incidentLocation, languageId))}) named`)
  );
});

/** People, categories and locations whose names hold one of the words, and what stands in place of or behind a name. */
async function named(
  db: Db,
  clientId: number,
  languageId: number,
  { anywhere, inName }: Search,
): Promise<Named[]> {
  const words = [...new Set([...anywhere, ...inName])];
  if (words.length === 0) return [];
  const typed = words.flatMap((word) => writtenAs(word).map((form) => ({ word, form })));
  const names = await namesHolding(db, clientId, languageId).execute({
    words: typed.map(({ word }) => word),
    patterns: typed.map(({ form }) => containing(form)),
  });
  const written = (kind: "anonymous" | "stakeholder", text: string) => {
    const parts = text.toLowerCase().split(" ");
    const isPart = (word: string) => parts.includes(word.toLowerCase().replace(/^\(|\)$/g, ""));
    return words.filter(isPart).map((word) => ({ word, kind, id: 0 }));
  };
  return [
    ...names,
    ...written("anonymous", anonymousName(languageId)),
    ...written("stakeholder", stakeholderWord(languageId)),
  ];
}

/** Whoever reported anonymously is not found by name. */
const reportedBy = (ids: number[]) =>
  ids.length > 0 ? and(eq(concern.anonymous, false), isOneOf(concern.reporterId, ids)) : undefined;

const byStakeholder = and(
  eq(concern.anonymous, false),
  sql`exists (select from ${account} where ${account.id} = ${concern.reporterId} and ${account.isStakeholder})`,
);

/** By the day of the report, which opens with the case, or that of the reporter's last message, which its row shows. */
function inPeriod({ firstDay, lastDay }: Search) {
  if (!firstDay && !lastDay) return undefined;
  const isWithin = (moment: AnyPgColumn) =>
    and(
      // The rough bounds hold in every zone, and can be looked up.
      firstDay ? gte(moment, sql`${firstDay}::date - 2`) : undefined,
      lastDay ? lt(moment, sql`${lastDay}::date + 3`) : undefined,
      firstDay ? gte(dayOf(moment), firstDay) : undefined,
      lastDay ? lte(dayOf(moment), lastDay) : undefined,
    );
  return or(isWithin(concern.createdAt), isWithin(concern.reporterActedAt));
}

function matching(search: Search, names: Named[], plan: Plan): SQL {
  const ids = (word: string, kind: Named["kind"]) =>
    names.filter((name) => name.word === word && name.kind === kind).map((name) => name.id);
  const byName = (word: string) =>
    or(
      reportedBy(ids(word, "reporter")),
      ids(word, "anonymous").length > 0 ? eq(concern.anonymous, true) : undefined,
      ids(word, "stakeholder").length > 0 ? byStakeholder : undefined,
    );
  const anywhere = (word: string) => {
    const [categories, locations] = [ids(word, "category"), ids(word, "location")];
    const [, number] = /^\(?#?(\d{1,9})\)?$/.exec(foldWords(word)) ?? [];
    return or(
      holds(word, plan),
      byName(word),
      categories.length > 0 ? isOneOf(concern.categoryId, categories) : undefined,
      locations.length > 0 ? isOneOf(concern.locationId, locations) : undefined,
      number ? eq(concern.id, Number(number)) : undefined,
    );
  };
  const conditions = and(
    ...search.anywhere.map(anywhere),
    ...search.inText.map((word) => holds(word, plan)),
    ...search.inName.map((word) => byName(word) ?? sql`false`),
    search.concernId ? eq(concern.id, search.concernId) : undefined,
    search.categoryId ? eq(concern.categoryId, search.categoryId) : undefined,
    search.locationId ? eq(concern.locationId, search.locationId) : undefined,
    inPeriod(search),
  );
  return conditions ?? sql`true`;
}

/** So many concerns from all times: a word may be new, or out of use. */
const sample = sql`(select concern.* from (select min(id) as first, max(id) as last from ${concern}) ids,
  generate_series(first, last, greatest(1, (last - first) / 500)) start,
  lateral (select * from ${concern} where id >= start order by id limit 1) concern) concern`;

/** A scan is quicker for common words, since it stops after enough matches; the index for rare ones. */
async function choosePlan(db: Db, search: Search, names: Named[]): Promise<Plan> {
  const [sampled] = await db
    .select({
      share: sql<number>`coalesce(avg(case when ${matching(search, names, "scan")} then 1.0 else 0 end), 0)::float8`,
      concerns: sql<number>`(select reltuples from pg_class where oid = 'concern'::regclass)::float8`,
    })
    .from(sample);
  const { share = 0, concerns = 0 } = sampled ?? {};
  // Rows found by the index lie scattered, which costs about three times as much for each.
  const indexCost = 3 * share * concerns;
  const scanCost = (statuses.length * maxMatches) / share;
  return scanCost < indexCost ? "scan" : "index";
}

/** One row of figures: the matches in each status, as far as they are counted, and the ids of the page. */
const figures = (count: (status: ConcernStatus) => SQL, page: SQL) => ({
  New: sql<number>`${count("New")}::int`,
  Pending: sql<number>`${count("Pending")}::int`,
  Closed: sql<number>`${count("Closed")}::int`,
  Junk: sql<number>`${count("Junk")}::int`,
  ids: sql<number[]>`array(${page})`,
});
const oneRow = sql`(select 1) one`;

type Wanted = readonly ConcernStatus[];

function byScan(db: Db, inbox: Inbox, wanted: Wanted, range: Range, which: SQL) {
  const first = (status: ConcernStatus) => pageOf(db, inbox, [status], { from: 1, to: maxMatches }, which);
  const count = (status: ConcernStatus) => sql`(select count(*) from ${first(status)} counted)`;
  return db.select(figures(count, pageOf(db, inbox, wanted, range, which))).from(oneRow);
}

function byIndex(db: Db, inbox: Inbox, wanted: Wanted, { from, to }: Range, which: SQL) {
  const found = db.$with("found").as(
    db
      .select({ id: concern.id, status: concern.status, reporterActedAt: concern.reporterActedAt })
      .from(concern)
      .where(and(isIn(inbox), which)),
  );
  const count = (status: ConcernStatus) =>
    sql`(select least(count(*), ${maxMatches}) from ${found} where ${found.status} = ${status})`;
  const page = db
    .select({ id: found.id })
    .from(found)
    .where(inArray(found.status, [...wanted]))
    .orderBy(desc(found.reporterActedAt), desc(found.id))
    .limit(Math.max(0, to - from + 1))
    .offset(from - 1);
  return db
    .with(found)
    .select(figures(count, sql`${page}`))
    .from(oneRow);
}

interface Asked {
  clientId: number;
  languageId: number;
  /** Without one, all four make one list. */
  status?: ConcernStatus;
  range: Range;
  beside: Beside;
}

/** The ids of one page of matches, where it starts, and how many matches there are in each status. */
export async function find(db: Db, inbox: Inbox, search: Search, asked: Asked) {
  const none = { New: 0, Pending: 0, Closed: 0, Junk: 0, ids: [] };
  const names = await named(db, asked.clientId, asked.languageId, search);
  const plan = await choosePlan(db, search, names);
  const which = matching(search, names, plan);
  const wanted = asked.status ? [asked.status] : statuses;
  const { from, to } = await rangeBeside(db, inbox, wanted, asked.range, asked.beside, which);
  const range = { from: Math.max(1, from), to: Math.min(to, maxMatches * wanted.length) };
  const [found] = await (plan === "scan" ? byScan : byIndex)(db, inbox, wanted, range, which);
  return { ...(found ?? none), firstPosition: range.from };
}
