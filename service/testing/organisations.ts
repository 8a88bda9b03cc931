import { type SQL, sql } from "drizzle-orm";
import { brokenUniqueConstraint, type Db } from "../core/database";

/** An id that a row of each of the first organisation's tables gets, so that every request can name one. */
export const sharedId = 777_777;
/** Stands in every name of the first organisation, and nowhere else. */
export const mark = "¤first¤";

type Row = Record<string, unknown>;
const rowsOf = async <T extends Row>(db: Db, query: SQL) =>
  ((await db.execute(query)) as unknown as { rows: T[] }).rows;

interface Reference {
  table: string;
  column: string;
  target: string;
}

const references = (db: Db) =>
  rowsOf<Reference & Row>(
    db,
    sql`select conrelid::regclass::text as "table", attname as "column", confrelid::regclass::text as target
      from pg_constraint join pg_attribute on attrelid = conrelid and attnum = conkey[1]
      where contype = 'f' and connamespace = 'public'::regnamespace`,
  );

/** Names of lookup entries refer to them by kind, which no foreign key can say. */
const kinds: Record<string, string> = { location: "incident_location", action: "report_action" };

/**
 * The rows that belong to one, such as a client or an account, by way of foreign keys. New tables need not be named
 * here.
 */
export async function rowsBelongingTo(db: Db, target: string, id: number) {
  const links = await references(db);
  const tables = new Set(links.map(({ table }) => table));
  const all: { table: string; row: Row; ctid: string }[] = [];
  for (const table of tables) {
    const rows = await rowsOf<{ row: Row; ctid: string }>(
      db,
      sql`select to_jsonb(t) as row, ctid::text as ctid from ${sql.identifier(table)} t`,
    );
    all.push(...rows.map((one) => ({ table, ...one })));
  }
  const owned = new Set([`${target} ${id}`]);
  const belongs = ({ table, row }: (typeof all)[number]) =>
    links.some((link) => link.table === table && owned.has(`${link.target} ${row[link.column]}`)) ||
    (table === "lookup_label" && owned.has(`${kinds[String(row.kind)] ?? row.kind} ${row.entry_id}`));
  const found: typeof all = [];
  let rest = all;
  for (let before = -1; before < found.length; ) {
    before = found.length;
    const [yes, no]: [typeof all, typeof all] = [[], []];
    for (const one of rest) (belongs(one) ? yes : no).push(one);
    for (const { table, row } of yes) if ("id" in row) owned.add(`${table} ${row.id}`);
    found.push(...yes);
    rest = no;
  }
  return found;
}

const columnsOf = (db: Db) =>
  rowsOf<{ table: string; column: string }>(
    db,
    sql`select table_name::text as "table", column_name::text as "column" from information_schema.columns
      where table_schema = 'public' and is_generated = 'NEVER'`,
  );

/** Puts the mark into every name and text of a client, so that an answer that shows one is known by it. */
export async function markNames(db: Db, clientId: number) {
  const isName = /^((first|last|user)_)?(name|title|text|label|description)$/;
  const columns = (await columnsOf(db)).filter(({ column }) => isName.test(column));
  const rows = await rowsBelongingTo(db, "client", clientId);
  for (const { table, column } of columns) {
    const places = rows.filter((one) => one.table === table).map(({ ctid }) => ctid);
    if (places.length === 0) continue;
    const name = sql.identifier(column);
    await db.execute(sql`update ${sql.identifier(table)} set ${name} = ${name} || ${` ${mark}`}
      where ctid = any(${`{${places.map((place) => `"${place}"`)}}`}::tid[])`);
  }
}

/** Gives the tables of a client a row with the shared id, but for those whose rows stand in pairs of their own. */
export async function addSharedIds(db: Db, clientId: number) {
  const columns = await columnsOf(db);
  const rows = await rowsBelongingTo(db, "client", clientId);
  for (const table of new Set(rows.map((one) => one.table))) {
    const own = columns.filter((one) => one.table === table).map(({ column }) => column);
    if (!own.includes("id")) continue;
    const { row = {} } = rows.findLast((one) => one.table === table) ?? {};
    const copy = Object.fromEntries(own.map((column) => [column, row[column]]));
    for (const column of own)
      if (
        /(^|_)(name|email|email_id|email|code|token|hash|token_hash|cookie_hash|stored_name)$/.test(column) &&
        copy[column]
      )
        copy[column] = `${copy[column]}${sharedId}`;
    if ("built_in" in copy) copy.built_in = null;
    const names = sql.join(
      own.map((column) => sql.identifier(column)),
      sql`, `,
    );
    const values = JSON.stringify({ ...copy, id: sharedId });
    await db
      .transaction((tx) =>
        tx.execute(sql`insert into ${sql.identifier(table)} (${names}) overriding system value
          select ${names} from jsonb_populate_record(null::${sql.identifier(table)}, ${values}::jsonb)`),
      )
      .catch((error) => {
        if (!brokenUniqueConstraint(error)) throw error;
      });
  }
}
