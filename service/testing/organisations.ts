import { type SQL, sql } from "drizzle-orm";
import type { Db } from "../core/database";

/** An id that a row of each of the first organisation's tables gets, so that every request can name one. */
export const sharedId = 777_777;
/** The same for the caller's organisation. */
export const ownSharedId = 888_888;
/** Stands in every name of the first organisation, and nowhere else. A search for -1, as all are called, finds it. */
export const mark = "¤first -1¤";

/** These get requests past the first checks, by field name. */
export const acceptedValues = {
  clientLabel: "0~1~Changed",
  gradeIds: "1",
  active: "Y",
  holidayStartDate: "01/02/2030",
  holidayEndDate: "01/03/2030",
  expiryDate: "01/02/2030",
  contactMethodId: 1,
  percentage: 50,
  reachoutPercentage: 50,
  status: "Pending",
  email: "",
  fromPageNumber: 1,
  toPageNumber: 100,
  startPage: 1,
  endPage: 100,
  fromDate: "",
  toDate: "",
};
/** These too, for whoever is saved; a search would find few by them. */
export const acceptedPerson = {
  gender: "M",
  grade: "1",
  loginTypeId: "1",
  firstName: "Ada",
  lastName: "Byron",
  email: "ada@mailbox.example",
  dob: "",
  cellPhone: "",
  reportToStr: "",
};
/** These too, by endpoint. */
export const acceptedBy: Record<string, Record<string, unknown>> = {
  saveOrUpdateReportActionSequence: { clientLabel: `${sharedId}~777~1` },
  saveResolutionOption: { actionId: 1 },
  getMultuUserChange: { gradeId: 1, reportTo1: "" },
  assignMenuPermissions: { managerId: 1, assignedMenus: "256" },
  assignUserPermissions: { managerId: 1, assignedMenus: "256" },
  assignRolestoCurrentUsers: { currentUsers: "" },
  setCountryAndLangByClient: { countryId: -1 },
  setProjectTimeZone: { timeZoneId: "Europe/Paris" },
  saveEscalationDetail: { contactMethodName: "1" },
  saveSmsReponseMappingTree: { parentId: 0 },
  updateConfigPageTitlesList: {
    pageName: `Thrumwell${sharedId}`,
    titleFile: "",
    imageFileName: "",
    chartType: "",
    defaultGraphType: "",
    showPercent: "",
    showHeight: "",
    divSequence: "1",
    procedureName: "",
    procedureImode: "",
    minGraphValue: "",
    graphColor: "",
  },
  saveRuleType: {
    dataSource: "Members",
    targetDataSource: "-1",
    score: "1",
    targetFieldNames: "",
    criteriaValue: ",1",
    criteriaOperator: ",=",
    searchValue: ",Ada",
    andOrOperator: ",AND",
  },
  savePushMessagelog: { projectIDS: "21", classIds: "-1" },
  sendReachOut: { projectIDS: "21", classIds: "-1" },
  saveOrUpdate: { managerId: 1, lang: "R" },
};

type Row = Record<string, unknown>;
const rowsOf = async <T extends Row>(db: Db, query: SQL) =>
  ((await db.execute(query)) as unknown as { rows: T[] }).rows;

interface Reference {
  table: string;
  column: string;
  target: string;
  needed: boolean;
}

const references = (db: Db) =>
  rowsOf<Reference & Row>(
    db,
    sql`select conrelid::regclass::text as "table", attname as "column", confrelid::regclass::text as target,
        attnotnull as needed
      from pg_constraint join pg_attribute on attrelid = conrelid and attnum = conkey[1]
      where contype = 'f' and connamespace = 'public'::regnamespace`,
  );

/** Names of lookup entries refer to them by kind, which no foreign key can say. */
const kinds: Record<string, string> = { location: "incident_location", action: "report_action" };

/**
 * A row, such as a client or an account, with those that belong to it by way of foreign keys. New tables need not be
 * named here.
 */
export async function rowsBelongingTo(db: Db, target: string, id: number) {
  const links = await references(db);
  const tables = new Set([target, ...links.map(({ table }) => table)]);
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
    (table === target && row.id === id) ||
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
  rowsOf<{ table: string; column: string; type: string; needed: boolean }>(
    db,
    sql`select table_name::text as "table", column_name::text as "column", data_type as type,
        is_nullable = 'NO' and column_default is null as needed
      from information_schema.columns where table_schema = 'public' and is_generated = 'NEVER'`,
  );

/** Puts the mark into every name and text of a client, so that an answer that shows one is known by it. */
export async function markNames(db: Db, clientId: number) {
  const isName = /^((first|last|user|sms|email|voice)_)?(name|title|text|label|description|message|comment)$/;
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

/** The tables whose rows belong to a client, each after those that its rows need. */
function ownedTables(links: Reference[]) {
  const waiting = new Set(["client"]);
  for (const table of waiting) for (const link of links) if (link.target === table) waiting.add(link.table);
  const found: string[] = [];
  while (waiting.size > 0)
    for (const table of waiting) {
      const needs = links.filter((link) => link.table === table && link.needed).map(({ target }) => target);
      if (needs.some((target) => target !== table && waiting.has(target))) continue;
      waiting.delete(table);
      found.push(table);
    }
  return found;
}

const leastByType: [string, unknown][] = [
  ["timestamp", "2026-01-01"],
  ["date", "2026-01-01"],
  ["json", []],
  ["ARRAY", []],
];

/**
 * Gives each table of a client a row with the shared id, but for those whose rows stand in pairs of their own: a copy of
 * one that is there, or else the least that the table takes.
 */
export async function addSharedIds(db: Db, clientId: number, id = sharedId) {
  const columns = await columnsOf(db);
  const links = await references(db);
  const rows: { table: string; row: Row }[] = await rowsBelongingTo(db, "client", clientId);
  const idOf = (target?: string) => rows.find((one) => one.table === target)?.row.id;
  const least = (table: string) => {
    const targetOf = (column: string) =>
      links.find((link) => link.table === table && link.column === column)?.target;
    const leastValue = ({ column, type }: (typeof columns)[number]) =>
      idOf(targetOf(column)) ?? leastByType.find(([one]) => type.startsWith(one))?.[1] ?? "1";
    const needed = columns.filter((one) => one.table === table && (one.needed || idOf(targetOf(one.column))));
    return Object.fromEntries(needed.map((one) => [one.column, leastValue(one)]));
  };
  const added = new Set<string>();
  for (const table of ownedTables(links)) {
    const own = columns.filter((one) => one.table === table).map(({ column }) => column);
    if (table === "client" || !own.includes("id")) continue;
    const known = rows.filter((one) => one.table === table).map(({ row }) => row);
    // One that belongs to as much as possible: a person with an account.
    const belonging = links.filter((link) => link.table === table).map(({ column }) => column);
    const row =
      known.findLast((one) => belonging.every((column) => one[column])) ?? known.at(-1) ?? least(table);
    const copy = Object.fromEntries(Object.entries(row).filter(([column]) => own.includes(column)));
    for (const column of own)
      if (
        /(^|_)(name|email|email_id|email|code|token|hash|token_hash|cookie_hash|stored_name|external_id)$/.test(
          column,
        ) &&
        typeof copy[column] === "string"
      )
        copy[column] = `${copy[column]}${id}`;
    if ("built_in" in copy) copy.built_in = null;
    if ("active" in copy) copy.active = true;
    if (copy.project_id) copy.project_id = idOf("project");
    copy.id = id;
    // They belong to one another, so that a pair stands there once.
    for (const { column, target } of links.filter((link) => link.table === table))
      if (copy[column] && !["client", "project"].includes(target) && added.has(target)) copy[column] = id;
    added.add(table);
    const names = sql.join(
      Object.keys(copy).map((column) => sql.identifier(column)),
      sql`, `,
    );
    await db.execute(sql`insert into ${sql.identifier(table)} (${names}) overriding system value
      select ${names} from jsonb_populate_record(null::${sql.identifier(table)}, ${JSON.stringify(copy)}::jsonb)`);
    rows.push({ table, row: copy });
  }
}
