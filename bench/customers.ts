/*
 * Times customer search, profile and payments among 1,000 and 100,000 customers. For each size
 * openCustomers prepares an inbox database, addCustomers fills it in SQL, and a signed-in asker
 * comes back. The search terms in tasks fit the formulas in addCustomers, so the two have to
 * change together.
 */
import { eq, sql } from "drizzle-orm";
import { type Db, single } from "../service/core/database";
import { accountMenu } from "../service/tables/menus";
import { account } from "../service/tables/people";
import { openInbox } from "./inbox";
import { people } from "./inbox-data";
import { compare, comparedCells, print } from "./tools";

const customerSearchMenu = 581;
/**
 * Generated persons have the ids above this one. The profile and payment tasks ask for n = 500,
 * which exists in both sizes.
 */
const firstId = 100_000;
const search = (nameSearchFlag: string, name: string) =>
  [
    "loadReachoutCustomers",
    { name, nameSearchFlag, userName: "-1", customerGroup: -1, startPage: 1, endPage: 10 },
  ] as const;
/**
 * Customer n = 500 has the account number AC-410500 and the phone 200000000 + 500 * 7919 =
 * 203959500, which the phone task looks for in another notation. The other generated names are
 * hexadecimal, with no letter beyond f, so "nn" is found just in Hannah, "ix" just in Delacroix
 * and "zq" nowhere.
 */
const tasks = {
  "first name, 1 of 20 match": search("F", "hannah"),
  "last name, 1 of 500 match": search("L", "delacroix"),
  "account number, one matches": search("N", "410500"),
  "e-mail, nobody matches": search("E", "zeppelin"),
  "phone, one matches": search("P", "(203) 959-500"),
  "two letters, nobody matches": search("L", "zq"),
  "two letters, 1 of 20 match": search("F", "nn"),
  "two letters, 1 of 500 match": search("L", "ix"),
  profile: ["getCustomerProfileDetails", { poiId: firstId + 500 }],
  payments: ["getPaymentHistory", { poiId: firstId + 500 }],
} as const;

export async function addCustomers(db: Db, count: number) {
  const { id, clientId, projectId } = single(
    await db.select().from(account).where(eq(account.loginName, people["all 40"])),
  );
  await db.insert(accountMenu).values({ accountId: id, menuId: customerSearchMenu, granted: true });
  const numbers = sql`generate_series(1, ${count}::int) n`;
  // Persons come first, as customers and payments refer to their ids. Delacroix falls on n = 7,
  // 507, 1007 and so on: 2 among 1,000 and 200 among 100,000.
  await db.execute(sql`
    insert into person (id, client_id, project_id, first_name, last_name, email, home_phone)
    select ${firstId} + n, ${clientId}, ${projectId},
      case when n % 20 = 0 then 'Hannah' else left(md5((n % 900)::text), 6) end,
      case when n % 500 = 7 then 'Delacroix' else left(md5((n % 9000)::text), 8) end,
      left(md5(n::text), 10) || '@mail.example', (200000000 + n * 7919)::text
    from ${numbers}`);
  await db.execute(
    sql`insert into customer (person_id, account_number) select ${firstId} + n, 'AC-' || 410000 + n from ${numbers}`,
  );
  await db.execute(sql`
    insert into customer_payment (person_id, paid_on, amount, method)
    select ${firstId} + n, current_date - n % 90, 20, 'Cash' from ${numbers}`);
  // Updates the planner's statistics and the visibility map after the bulk inserts, so that this
  // work does not fall into the measurement.
  await db.execute(sql`vacuum analyze`);
}

async function openCustomers(count: number) {
  // The number of concerns only tells the two databases apart on a server.
  const { db, signIn, stop } = await openInbox(count / 1000);
  await addCustomers(db, count);
  return { ask: await signIn(people["all 40"]), stop };
}

/** Search and profile among 100,000 customers should take at most twice as long as among 1,000. */
export async function benchCustomers() {
  const [few, many] = [await openCustomers(1000), await openCustomers(100_000)];
  const rows: string[][] = [];
  for (const [name, [endpoint, body]] of Object.entries(tasks)) {
    const times = await compare(
      [few, many].map(
        ({ ask }) =>
          () =>
            ask(endpoint, body, "restBqCustomerProfileWsUrl"),
      ),
    );
    rows.push([name, ...comparedCells(times)]);
  }
  await few.stop();
  await many.stop();
  print("Customers", ["", "1,000", "100,000", "times"], rows);
}
