/*
 * Fills a database with a made-up organisation for the benchmarks: projects, reporters, three
 * managers, lists and as many concerns as asked for. Small tables are written through Drizzle,
 * while the concerns are made inside PostgreSQL from random parts. Fixed ids and login names let
 * other benchmarks address the data without looking it up. The order matters, since accounts must
 * exist before they get a role, and lists before concerns refer to them.
 */
import { type SQL, sql } from "drizzle-orm";
import type { Db } from "../service/core/database";
import { client, project } from "../service/tables/clients";
import { category, incidentLocation, type LookupKind, lookupLabel } from "../service/tables/lookup-lists";
import { account, accountProject } from "../service/tables/people";

export const clientId = 90;
/**
 * Projects are 900 to 939, reporters 20,000 to 20,499 and managers 19,001 to 19,003. The ranges
 * must not overlap, and bench/load.ts builds login names from 20,000 and reads project 900.
 */
const projects = Array.from({ length: 40 }, (_, i) => 900 + i);
const reporters = Array.from({ length: 500 }, (_, i) => 20_000 + i);
/** Managers by what they look after. */
export const people = { "one project": "bench.one", "20 projects": "bench.half", "all 40": "bench.all" };

const ordinary =
  "the light in hall broke again after lunch somebody shouted at my colleague near machine while shift manager was away and nobody helped door blocked by boxes since monday please look into this before someone gets hurt it happened twice last week I am afraid to say who saw everything from window";
/** How many concerns in a hundred hold each of these. */
const words = { forklift: 30, turnstile: 3, gearbox: 0.3, zeppelin: 0.01 };

/**
 * An SQL expression that picks one of the values anew for each row. PostgreSQL arrays count from
 * 1: for 40 values floor(random() * 40) gives 0 to 39, and adding 1 gives a valid index. The list
 * goes into the statement as raw text, so it may hold nothing but numbers and must not be empty.
 */
const anyOf = (values: number[]) =>
  sql`(array[${sql.raw(values.join())}])[1 + floor(random() * ${values.length})::int]`;

/**
 * Writes each entry together with its label in language 1 and returns the new ids, from which
 * concerns pick later. Entries 0, 4 and so on are positive: among the categories those are Praise
 * and Ideas. The cast to never turns off type checking of the rows, because the table may be
 * either of two.
 */
async function addLists(db: Db) {
  const add = async (kind: LookupKind, table: typeof category | typeof incidentLocation, names: string[]) => {
    const rows = await db
      .insert(table)
      .values(names.map((name, i) => ({ clientId, name, type: i % 4 ? "Negative" : "Positive" }) as never))
      .returning({ id: table.id, name: table.name });
    await db
      .insert(lookupLabel)
      .values(rows.map(({ id, name }) => ({ kind, entryId: id, languageId: 1, text: name })));
    return rows.map((row) => row.id);
  };
  return {
    categories: await add("category", category, [
      "Praise",
      "Safety",
      "Theft",
      "Noise",
      "Ideas",
      "Harassment",
      "Waste",
      "Other",
    ]),
    locations: await add("location", incidentLocation, [
      "Yard",
      "Office",
      "Canteen",
      "Gate",
      "Roof",
      "Store",
    ]),
  };
}

/** A person without any role is refused everywhere. */
export const giveRole = (db: Db, clientId: number) =>
  db.execute(sql`
    with added as (insert into role (client_id, name) values (${clientId}, 'Bench') returning id)
    insert into account_role (account_id, role_id)
    select account.id, added.id from account, added where account.client_id = ${clientId}`);

/** An organisation with 40 projects and as many concerns as wanted, spread over three years; most are closed. */
export async function addOrganisation(db: Db, concerns: number) {
  await db.insert(client).values({ id: clientId, name: "Bench", code: "BENCH" });
  await db.insert(project).values(projects.map((id) => ({ id, clientId, name: `Site ${id}` })));
  const person = (id: number, loginName: string, userTypeId: number, isAdmin = false) => ({
    id,
    clientId,
    projectId: 900,
    userTypeId,
    loginName,
    userName: `Person ${id}`,
    isAdmin,
  });
  await db
    .insert(account)
    .values([
      person(19_001, people["one project"], 3),
      person(19_002, people["all 40"], 3, true),
      person(19_003, people["20 projects"], 3),
      ...reporters.map((id) => person(id, `bench.${id}`, 1)),
    ]);
  // The manager of all 40 projects gets no rows here and is marked as an administrator instead.
  // The one of 20 projects gets 900 to 919.
  await db
    .insert(accountProject)
    .values([
      { accountId: 19_001, projectId: 900 },
      ...projects.slice(0, 20).map((projectId) => ({ accountId: 19_003, projectId })),
    ]);
  await giveRole(db, clientId);
  const { categories, locations } = await addLists(db);
  const vocabulary = ordinary.split(" ");
  // Each word is drawn on its own, so a text can hold several. Gearbox at 0.3 percent means
  // random() < 0.003, about 900 of 300,000 concerns.
  const special = Object.entries(words).map(
    ([word, percent]): SQL => sql`case when random() < ${percent / 100} then ${` ${word}`} else '' end`,
  );
  // Makes the random() calls that follow in the same session repeatable, so that runs work on
  // comparable data.
  await db.execute(sql`select setseed(0.5)`);
  // Many at once are quicker without the index of words, which is made anew afterwards.
  await db.execute(sql`drop index concern_words`);
  // Texts are put together from parts: word by word, a million would take minutes.
  await db.execute(sql`create table parts as select n, (select
    string_agg((${sql.param(vocabulary)}::text[])[1 + floor(random() * ${vocabulary.length})::int], ' ')
    from generate_series(1, 10 + n % 25)) as words from generate_series(0, 9999) n`);
  // Each concern looks up two parts by number. Parts are numbered 0 to 9999, exactly what
  // floor(random() * 10000) can give, so the joins lose no concern. In the status each `when`
  // draws again, so the shares multiply: 85 percent closed, 15 * 0.4 = 6 pending, 9 * 0.6 = 5.4
  // new and the remaining 3.6 junk.
  await db.execute(sql`create index on parts (n)`);
  // In portions: a single statement would need the memory for all of them at once.
  for (let from = 0; from < concerns; from += 20_000)
    await db.execute(sql`
      insert into concern (client_id, project_id, reporter_id, anonymous, category_id, location_id, text, language_id,
        status, created_at, reporter_acted_at)
      select ${clientId}, ${anyOf(projects)}, ${anyOf(reporters)}, random() < 0.6, ${anyOf(categories)}, ${anyOf(locations)},
        one.words || ' ' || other.words || ${sql.join(special, sql` || `)},
        1, case when random() < 0.85 then 'Closed' when random() < 0.4 then 'Pending' when random() < 0.6 then 'New' else 'Junk' end,
        at, at
      from (select n, now() - interval '3 years' * (1 - n / ${concerns}::float8) as at,
          floor(random() * 10000)::int as first, floor(random() * 10000)::int as second
        from generate_series(${from + 1}::int, ${Math.min(concerns, from + 20_000)}::int) n) numbered
      join parts one on one.n = numbered.first join parts other on other.n = numbered.second`);
  await db.execute(sql`drop table parts`);
  // Has to be back before anything is measured: this trigram index lets PostgreSQL find a word
  // inside a text without reading all of them.
  await db.execute(sql`create index concern_words on concern using gin (search_text gin_trgm_ops)`);
  await db.execute(sql`vacuum analyze`);
}
