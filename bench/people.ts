/*
 * Times the user list and the import of people. The list is asked of two services, with 1,000 and
 * with 100,000 people, for its first page and for a word search. The import sends generated
 * workbooks of 1,000 and then 10,000 rows to one service while an inbox is opened again and again,
 * which shows what others notice of it. `openPeople` prepares the data for both.
 */
import { sql } from "drizzle-orm";
import { writeTemplate } from "../service/files/spreadsheets";
import { memberSheet } from "../service/people/import/columns";
import { addBuiltInRoles } from "../service/reference/granted-menus";
import { anyCriteria } from "../service/testing/people";
import { inboxWaits, openInbox } from "./inbox";
import { people } from "./inbox-data";
import { compare, comparedCells, median, print } from "./tools";

const [clientId, projectId] = [90, 900];

/** One project with so many people, ten of whom are called Zeppelin, and its administrator. */
async function openPeople(count: number, concerns = 100) {
  const { db, signIn, stop } = await openInbox(concerns);
  await addBuiltInRoles(db, clientId);
  await db.execute(sql`alter table account alter id restart with 100000`);
  await db.execute(sql`insert into department (client_id, name) values (${clientId}, 'Yard')`);
  await db.execute(sql`update account set is_admin = true where login_name = ${people["all 40"]}`);
  // Names come from the md5 of the number, its digits replaced by letters: 1 gives `c4ca42`, hence
  // "Clcali". They are the same in each run, and as they hold no spaces, `split_part` can take
  // first and last name from the full one again.
  await db.execute(sql`
    with named as (
      select 'm' || n || '@bench.example' as address, initcap(translate(substr(md5(n::text), 1, 6), '0123456789', 'ghiklmnors')) as first,
        case when n <= 10 then 'Zeppelin' else initcap(translate(substr(md5(n::text), 9, 8), '0123456789', 'ghiklmnors')) end as last
      from generate_series(1, ${count}::int) n),
    added as (
      insert into account (client_id, project_id, user_type_id, login_name, email_id, user_name)
      select ${clientId}, ${projectId}, 1, address, address, first || ' ' || last from named returning id, user_name)
    insert into person (client_id, project_id, account_id, first_name, last_name)
    select ${clientId}, ${projectId}, id, split_part(user_name, ' ', 1), split_part(user_name, ' ', 2) from added`);
  await db.execute(sql`vacuum analyze`);
  return { ask: await signIn(people["all 40"]), stop };
}

async function benchList() {
  const [few, many] = [await openPeople(1000), await openPeople(100_000)];
  const rows = [];
  for (const [name, searchWord] of Object.entries({ "first page": "-1", "word search": "%zeppelin%" })) {
    // Leaves `userId` out of the default criteria; the keys after the spread replace the defaults
    // of the same name.
    const { userId: _, ...criteria } = { ...anyCriteria, projectId, toPageNumber: 10, searchWord };
    const times = await compare(
      [few, many].map(
        ({ ask }) =>
          () =>
            ask("getPois", criteria, "restConfigurationWsUrl"),
      ),
    );
    rows.push([name, ...comparedCells(times)]);
  }
  await few.stop();
  await many.stop();
  print("The user list", ["", "1,000 people", "100,000 people", "times"], rows);
}

function workbookOf(count: number) {
  // Rows come in blocks of 50 whose last is the lead: row 120 reports to 120 - 20 + 49 = 149. The
  // count must therefore be a multiple of 50, or the last block would name a lead who is not in
  // the sheet. Addresses and employee numbers contain the count, so the second workbook shares
  // none with the first.
  const rows = Array.from({ length: count }, (_, i) => {
    const isLead = i % 50 === 49;
    const cells: Record<string, string> = {
      firstName: "Ida",
      lastName: `Row${i}`,
      className: "Yard",
      empId: `E${count}-${i}`,
      city: "Hull",
      gradeName: isLead ? "Team Lead" : "Employee",
      schoolName: `Site ${projectId}`,
      email: `i${count}.${i}@bench.example`,
      reportToEmail: isLead ? "" : `i${count}.${i - (i % 50) + 49}@bench.example`,
    };
    // The sheet's own columns decide the order; a column without a value here stays undefined.
    return memberSheet.map(({ key }) => cells[key]);
  });
  return writeTemplate(memberSheet, rows);
}

async function benchImport() {
  const { ask, stop } = await openPeople(1000, 3000);
  const idle = await inboxWaits(ask, (count) => count === 40);
  const upload = async (count: number) => {
    const file = { importFileData: (await workbookOf(count)).toString("base64"), fileName: "people.xlsx" };
    const body = {
      ...file,
      projectId,
      dtsId: 0,
      emailList: "",
      uploadType: "",
      clientName: "",
      projectName: null,
    };
    let time = 0;
    // Awaited only after the inbox requests, which have to run during the import. They stop once
    // the answer has set `time`.
    const sent = ask("importBulkUser", body, "restAdminWsUrl").then((taken) => {
      time = taken;
    });
    const waits = await inboxWaits(ask, () => time > 0);
    await sent;
    return { time, waits };
  };
  const [small, large] = [await upload(1000), await upload(10_000)];
  await stop();
  print(
    "Importing people",
    ["", "1,000 rows", "10,000 rows", "times"],
    [["import", ...comparedCells([small.time, large.time])]],
  );
  // The median takes just the later half of the waits, when the import is well under way: of 7
  // waits the last 4. The longest wait is sought among all.
  print(
    "An inbox during the larger import",
    ["", "idle", "meanwhile", "times"],
    [
      ["median", ...comparedCells([median(idle), median(large.waits.slice(large.waits.length / 2))])],
      ["longest", ...comparedCells([Math.max(...idle), Math.max(...large.waits)])],
    ],
  );
}

export async function benchPeople() {
  await benchList();
  await benchImport();
}
