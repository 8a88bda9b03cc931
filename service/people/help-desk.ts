/*
 * Searches users and clients by a fixed set of criteria and gives the result as a table of text
 * cells. One handler hands out the criteria, and the other expects the imode of one of them with
 * its inputs. It finds that criterion, checks access, settles the reach and calls run, which
 * builds a condition for one of two queries, users or clients. Both queries take the column titles
 * from the keys of their select, so renaming or moving a key changes what is shown.
 */
import { and, asc, eq, type SQL, sql } from "drizzle-orm";
import type { RequestOf } from "../../contract/endpoint";
import type { people } from "../../contract/people";
import type { Db } from "../core/database";
import { notAllowed, notFound } from "../core/refusal";
import { contains } from "../core/search";
import { englishUserType } from "../reference/user-types";
import { hasAccess } from "../requests/access";
import type { Handlers } from "../requests/endpoints";
import { ALL } from "../requests/scope";
import { client, project } from "../tables/clients";
import { folded } from "../tables/columns";
import { account, person, userType } from "../tables/people";
import { addressHolds, byName, isAt, ofItsAccount } from "./list";
import { projectIn, type Reach, reachOf } from "./reach";

type Administration = (typeof people)["restAdminWsUrl"];
type Search = RequestOf<Administration["getHelpDeskSearchResult"]>;

/**
 * The queries ask for one row more than this, so that a result which was cut off can be told from
 * one that just fits.
 */
const maxRows = 1000;
const isActive = (table: typeof account | typeof client) =>
  sql`case when ${table.active} then 'Y' else 'N' end`;

/** Nothing here tells of concerns or of when somebody signed in: either could give a reporter away. */
const users = (db: Db, where: SQL | undefined) =>
  db
    .select({
      "FIRST NAME": person.firstName,
      "LAST NAME": person.lastName,
      "USER EMAILID": account.emailId,
      "REPORT TO EMAIL": sql`(select string_agg(above.email_id, ', ' order by above.email_id) from reports_to
        join account above on above.id = manager_id where account_id = ${account.id})`,
      ACTIVE: isActive(account),
      "LOGIN NAME": account.loginName,
      "USER TYPE": englishUserType,
      "CLIENT NAME": client.name,
      "PROJECT NAME": project.name,
      USERID: account.id,
      POIID: person.id,
    })
    .from(person)
    .innerJoin(account, ofItsAccount)
    .innerJoin(userType, eq(userType.id, account.userTypeId))
    .innerJoin(client, eq(client.id, account.clientId))
    .innerJoin(project, eq(project.id, account.projectId))
    .where(where)
    .orderBy(...byName)
    .limit(maxRows + 1);

/**
 * In the subqueries the bare client_id is a column of the inner table, while client.id points to
 * the row of the outer query. string_agg gives null for a client without active support users, and
 * the cell is then empty.
 */
const clients = (db: Db, where: SQL | undefined) =>
  db
    .select({
      "CLIENT NAME": client.name,
      CLIENTID: client.id,
      "CLIENT CODE": client.code,
      ACTIVE: isActive(client),
      PROJECTS: sql`(select count(*) from project where client_id = client.id)`,
      "ACTIVE USERS": sql`(select count(*) from account where client_id = client.id and account.active)`,
      "SUPPORT USERS": sql`(select string_agg(email_id, ', ' order by email_id) from account
        where client_id = client.id and is_admin and account.active)`,
    })
    .from(client)
    .where(where)
    .orderBy(asc(client.name))
    .limit(maxRows + 1);

/**
 * A blank input gives undefined, which and() leaves out, so four blank inputs narrow nothing.
 */
const typed = (words: string, condition: (words: string) => SQL) =>
  words.trim() ? condition(words.trim()) : undefined;
const hasDetails = (search: Search) =>
  and(
    typed(search.firstname, (words) => contains(person.searchFirstName, words)),
    typed(search.lastname, (words) => contains(person.searchLastName, words)),
    typed(search.email, addressHolds),
    typed(search.loginname, (words) => contains(folded(account.loginName), words)),
  );
/** Where no client is named, the operator searches them all. */
const inClients = ({ caller, clientId }: Reach) => (caller.isOperator ? undefined : eq(client.id, clientId));
/**
 * projectIn settles which project is meant within this reach, and the id that it gives is used,
 * not the one that was sent.
 */
async function inProject(db: Db, reach: Reach, { projectId }: Search) {
  const { id } = await projectIn(db, reach, projectId);
  return and(await isAt(db, id), reach.sight);
}

/**
 * One search on offer. JSON.stringify leaves functions out, so run doesn't travel with the other
 * fields.
 */
interface Criterion {
  imode: number;
  description: string;
  procedurename: string;
  /** The inputs that it needs: 1 user details, 2 client and project, 3 client, 4 none, 5 all. */
  type: number;
  run(db: Db, reach: Reach, search: Search): Promise<object[]>;
}

/**
 * Has a name because the access check below makes an exception for this search.
 */
const memberSearch = 6;
const criteria: Criterion[] = [
  {
    imode: 1,
    description: "Find a user",
    procedurename: "usersByDetails",
    type: 1,
    run: (db, reach, search) => users(db, and(inClients(reach), reach.sight, hasDetails(search))),
  },
  {
    imode: memberSearch,
    description: "Find a user in a project",
    procedurename: "usersOfProjectByDetails",
    type: 5,
    run: async (db, reach, search) => users(db, and(await inProject(db, reach, search), hasDetails(search))),
  },
  {
    imode: 2,
    description: "All users of a project",
    procedurename: "usersOfProject",
    type: 2,
    run: async (db, reach, search) => users(db, await inProject(db, reach, search)),
  },
  {
    imode: 4,
    description: "A client and its support users",
    procedurename: "clientById",
    type: 3,
    run: (db, { clientId }) => clients(db, eq(client.id, clientId)),
  },
  {
    imode: 3,
    description: "All clients",
    procedurename: "clients",
    type: 4,
    // An operator gets all clients, anybody else just the one of the reach.
    run: (db, reach) => clients(db, inClients(reach)),
  },
];

export const helpDeskHandlers = {
  getHelpDesk: async () => ({ helpDeskSearchInfo: criteria }),
  getHelpDeskSearchResult: async ({ db, caller, body }) => {
    const criterion = criteria.find(({ imode }) => imode === body.imode);
    if (!criterion) throw notFound();
    // The search within a project works without the helpdesk page. Its condition still includes
    // reach.sight, through inProject.
    if (body.imode !== memberSearch && !(await hasAccess(db, caller, { pages: ["helpdesk"] })))
      throw notAllowed();
    // Types 1 and 4 have no client among their inputs, so ALL is used and the clientId of the body
    // is passed over. The other types need it.
    const reach = await reachOf(db, caller, [1, 4].includes(criterion.type) ? ALL : body.clientId);
    const found = await criterion.run(db, reach, body);
    // null and undefined become an empty cell, while a count of 0 stays "0".
    const row = found.slice(0, maxRows).map((columns) => ({
      cell: Object.entries(columns).map(([columnName, value]) => ({
        columnName,
        columnData: String(value ?? ""),
      })),
    }));
    // With 1001 rows found, 1000 are given and hasMore is true; with exactly 1000 it is false.
    return { row, hasMore: found.length > maxRows };
  },
} satisfies Partial<Handlers<typeof people>["restAdminWsUrl"]>;
