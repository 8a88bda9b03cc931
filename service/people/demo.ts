/*
 * Fills in what the demo people already stored still lack, then brings in twenty made-up
 * colleagues through planImport, startImport and storeRows, as an uploaded workbook would be. The
 * rows are built once, when the module loads. No spreadsheet is read, so their cells must already
 * have the plain form that planning works with. The account, project and client ids are fixed
 * numbers, which the demo data has to match.
 */
import { and, asc, eq, inArray, notInArray, sql } from "drizzle-orm";
import type { Db } from "../core/database";
import { peopleImport } from "../files/import-mail";
import { startImport } from "../files/imports";
import type { Caller } from "../requests/caller";
import type { Call } from "../requests/endpoints";
import { department } from "../tables/lookup-lists";
import { account, person, reportsTo } from "../tables/people";
import { type MemberKey, memberSheet } from "./import/columns";
import { planImport } from "./import/plan";
import { storeRows } from "./import/store";
import { userTypeIds } from "./members";

/**
 * Whoever has another first name gets M, so a woman added to the demo data needs her name here.
 */
const women = "Mara Helen Priya Ines Noor Amara Lucia Aisha Greta Lena Clara".split(" ");
/** Whom the reporters of each project report to. */
const superiors = { 21: 104, 22: 103, 23: 111, 24: 113, 25: 117 };

/** The founder and whoever joins by an invite code have none. */
const withoutDepartment = [102, 105];

/** Gives the demo's people what the edit form asks for: a gender, a department and a superior. */
async function completeDemoPeople(db: Db) {
  const departments = db
    .select({ ids: sql`array_agg(${department.id} order by ${asc(department.id)})` })
    .from(department)
    .where(eq(department.clientId, person.clientId));
  // Postgres counts array places from 1, hence the 1 +: with 4 departments, account 104 gets place
  // 1 (104 % 4 = 0) and account 107 place 4. A client without departments gives a null array, and
  // the field stays null. People who have a department are left alone, gender included.
  await db
    .update(person)
    .set({
      gender: sql`case when ${inArray(person.firstName, women)} then 'F' else 'M' end`,
      departmentId: sql`case when ${notInArray(person.accountId, withoutDepartment)}
        then (${departments})[1 + ${person.accountId} % cardinality(${departments})] end`,
    })
    .where(sql`${person.accountId} is not null and ${person.departmentId} is null`);
  // Object.entries turns the project ids into strings, hence Number(). A pair that exists already
  // is skipped, so a second run doesn't fail.
  for (const [projectId, managerId] of Object.entries(superiors))
    await db
      .insert(reportsTo)
      .select(
        db
          .select({ managerId: sql<number>`${managerId}::int`.as("manager_id"), accountId: account.id })
          .from(account)
          .where(and(eq(account.projectId, Number(projectId)), eq(account.userTypeId, userTypeIds.ST))),
      )
      .onConflictDoNothing();
}

/**
 * Entries are split at their spaces into first name, last name and gender, so neither name may
 * hold a space.
 */
const importedNames = [
  "Chloe Abbott F, Mateo Alvarez M, Yasmin Aziz F, Felix Bauer M, Ingrid Berg F, Kwame Boateng M, Élodie Caron F",
  "Wei Chen M, Sofia Costa F, Liam Doyle M, Freya Eriksen F, Omar Farouk M, Hana Ito F, Marek Kowalski M",
  "Siobhan O'Brien F, Ravi Patel M, Carmen Ruiz F, Lars Svensson M, Zofia Wrona F, Tomas Zeman M",
].flatMap((line) => line.split(", "));
const emptyCells = Object.fromEntries(memberSheet.map(({ key }) => [key, ""])) as Record<MemberKey, string>;

const importedRows = importedNames.map((entry, i) => {
  const [firstName = "", lastName = "", gender = ""] = entry.split(" ");
  // NFD parts a letter from its accent, and the filter then drops the accent: Élodie Caron gives
  // elodie.caron, Siobhan O'Brien gives siobhan.obrien.
  const mailbox = `${firstName}.${lastName}`
    .normalize("NFD")
    .replace(/[^a-z.]/gi, "")
    .toLowerCase();
  const isAtPlant = i % 3 === 2;
  const cells = {
    ...emptyCells,
    firstName,
    lastName,
    gender,
    gradeName: "Employee",
    empId: `NV-${1201 + i}`,
    className: i === 18 ? "Canteen" : (["Human resources", "Logistics", "Production"][i % 3] ?? ""),
    email: i === 19 ? mailbox : `${mailbox}@norvale.example`,
    cellPhone: `07700900${110 + 7 * i}`,
    reportToEmail: `${isAtPlant ? "manager" : "teamlead"}@norvale.example`,
    address1: `${3 + 2 * i} Mill Lane`,
    city: isAtPlant ? "Hull" : "Leeds",
    notificationEmailId: "Email",
    schoolName: isAtPlant ? "Norvale Harbour Plant" : "Norvale Head Office",
  };
  // Counts as in a sheet with its headings in row 1: the first person is row 2, the last one row
  // 21.
  return { rowNumber: i + 2, cells };
});

/** Those who come by the import have no password yet. Its last two rows are bad ones, for the log to show. */
export async function addDemoPeople(db: Db) {
  // Goes first, so that it doesn't touch the people whom the import adds.
  await completeDemoPeople(db);
  const caller = { userId: 105, clientId: 11, isAdmin: true } as Caller;
  const target = {
    reach: { caller, clientId: 11 },
    company: "Norvale Head Office",
    languageId: 1,
    named: new Set<number>(),
  };
  const { finished } = await startImport(
    { db, caller, log: console as unknown as Call<unknown>["log"] },
    {
      kind: peopleImport,
      fileName: "Employee_Norvale.xlsx",
      emailList: "",
      rows: await planImport(db, target.reach, importedRows),
      store: (tx, rows) => storeRows(tx, target, rows),
    },
  );
  await finished;
}
