/*
 * Turns a form's search criteria into SQL conditions, reads one page of people with the total
 * number of matches, and builds the full record of a single person. conditionsOf first settles the
 * project, then gathers conditions apart for `account` and `person`; listPeople uses them for the
 * page and picks the cheaper of two counts. The list and the record share one set of columns and
 * joins, so both show a person alike. What the caller may see or change comes in through `reach`,
 * which goes into the conditions and the columns themselves.
 */
import { and, asc, count, eq, inArray, isNotNull, like, ne, not, or, type SQL, sql } from "drizzle-orm";
import { plainAddress } from "../../contract/contact-rules";
import type { Criteria, ListedPerson, PersonRecord } from "../../contract/people";
import { typedPlainly } from "../../contract/typed-text";
import { type Db, isOneOf, single } from "../core/database";
import { parseDay } from "../core/days";
import { Refusal } from "../core/refusal";
import { screenText } from "../core/screen-texts";
import { contains, containsWords, rowWindow } from "../core/search";
import { containing, flag } from "../core/text";
import { distinctName, loginInBrackets, markIfShared } from "../identity/shown-names";
import { shownLabel } from "../lookup-lists/shared";
import { hasMerelyJoined, userTypeName } from "../reference/user-types";
import { department } from "../tables/lookup-lists";
import { account, accountProject, person, reportsTo, userType } from "../tables/people";
import { isReached, isSeen, opensWiderInbox, projectIn, type Reach, whyUntouchable } from "./reach";
import { isSuperiorIn } from "./superiors";

const maxPageSize = 500;
/**
 * A criterion counts as not given when it is missing, blank or "-1" after trimming. " 7 " becomes
 * "7", while " -1 " becomes undefined.
 */
const given = (criterion = "") => (["", "-1"].includes(criterion.trim()) ? undefined : criterion.trim());
/**
 * Gives undefined for a criterion that is not given, and `and` leaves undefined out, so an empty
 * field narrows nothing. The condition is built only for a real value, already trimmed.
 */
const when = (criterion: string | undefined, condition: (value: string) => SQL | undefined) => {
  const value = given(criterion);
  return value === undefined ? undefined : condition(value);
};

/**
 * Both sides are put in lower case, because `like` in PostgreSQL tells capitals apart.
 */
export const addressHolds = (words: string) =>
  like(sql`lower(${account.emailId})`, containing(typedPlainly(plainAddress(words)).toLowerCase()));
/**
 * The id at the end makes the order total. Without it, people of the same name could change places
 * between two queries, and one could appear on two pages or on none.
 */
export const byName = [asc(person.searchLastName), asc(person.searchFirstName), asc(person.id)];

/**
 * The zone is applied before the cast to a date, so the day compared is the calendar day in that
 * zone. A day that cannot be parsed refuses the whole search instead of being dropped as a
 * criterion.
 */
function createdOn(day: string, timeZone: string) {
  const date = parseDay(day);
  if (!date) throw new Refusal(400, "Please Enter Valid Date.");
  return sql`(${account.createdAt} at time zone ${timeZone})::date = ${date}`;
}

/** Those who work in a project whose own one is another: few in most organisations. */
export async function guestsOf(db: Db, projectId: number) {
  // Leaving out those whose own project is this one keeps the list short, since callers find them
  // by `projectId` anyway.
  const found = await db
    .select({ id: account.id })
    .from(accountProject)
    .innerJoin(account, eq(account.id, accountProject.accountId))
    .where(and(eq(accountProject.projectId, projectId), ne(account.projectId, projectId)));
  return found.map(({ id }) => id);
}

/** A condition on `person`: those who belong to a project, and those who also work there. */
export const isAt = async (db: Db, projectId: number) =>
  or(eq(person.projectId, projectId), isOneOf(person.accountId, await guestsOf(db, projectId)));

/** The criteria, by the table that they ask: counting reads `person` only where it has to. */
export async function conditionsOf(db: Db, reach: Reach, criteria: Criteria) {
  // From here on the id that projectIn returns is used, not the one in the criteria. Its time zone
  // decides what day somebody was created on.
  const { id: projectId, timeZone } = await projectIn(db, reach, criteria.projectId);
  const guests = await guestsOf(db, projectId);
  // Not awaited: this is a subquery that goes into the condition below. "A,B" finds the types
  // named A or B, in the language of the criteria.
  const typesNamed = (names: string) =>
    db
      .select({ id: userType.id })
      .from(userType)
      .where(inArray(userTypeName(criteria.languageId), names.split(",")));
  // Kept to the caller's client, so that a department of another client with the same label does
  // not match.
  const departmentsNamed = (name: string) =>
    db
      .select({ id: department.id })
      .from(department)
      .where(
        and(
          eq(department.clientId, reach.clientId),
          eq(shownLabel("department", department, criteria.languageId), name),
        ),
      );
  // `reach.sight` stands here so that the page and both ways of counting are held to it. For
  // `active`, "Y" asks for active accounts and any other given value for inactive ones. A search
  // word loses its enclosing percent signs: "%ann%" searches for "ann", and "%%" becomes empty and
  // so is no criterion.
  const ofAccount = and(
    guests.length > 0
      ? or(eq(account.projectId, projectId), isOneOf(account.id, guests))
      : eq(account.projectId, projectId),
    reach.sight,
    when(criteria.active, (wanted) => eq(account.active, wanted === "Y")),
    when(criteria.grade, (names) =>
      and(inArray(account.userTypeId, typesNamed(names)), not(hasMerelyJoined)),
    ),
    when(criteria.txtCreatedVal, (day) => createdOn(day, timeZone)),
    when(criteria.searchWord.replace(/^%(.*)%$/s, "$1"), (word) =>
      or(containsWords(account.searchName, word), addressHolds(word)),
    ),
  );
  // Undefined when none of these four is given, which is what the return below tests.
  const ofPerson = and(
    when(criteria.firstName, (name) => contains(person.searchFirstName, name)),
    when(criteria.lastName, (name) => contains(person.searchLastName, name)),
    when(criteria.gender, (gender) => sql`${person.gender} = ${gender}`),
    when(criteria.classText, (name) => inArray(person.departmentId, departmentsNamed(name))),
  );
  // Without guests, an index gives the page in its order.
  const isIndexed = guests.length > 0 ? undefined : eq(person.projectId, projectId);
  const whole = and(ofAccount, ofPerson, isIndexed, isNotNull(person.accountId));
  // The account condition is offered alone only if no criterion asks `person`. Its count equals
  // that of `whole` as long as each account has exactly one person, in the same project; a new
  // condition on `person` must therefore go into `ofPerson`.
  return { whole, ofAccountAlone: ofPerson ? undefined : ofAccount };
}

/**
 * A query that selects these must join `account`, `userType` and `department`. The department may
 * be missing, hence the empty strings. `reportToId` lists superiors by number, such as "9,17", and
 * is empty without any. For a caller who is no operator, an operator's account does not count as
 * reached.
 */
const listedColumns = (reach: Reach, languageId: number) => ({
  poiId: person.id,
  firstName: person.firstName,
  lastName: person.lastName,
  email: sql<string>`coalesce(${account.emailId}, '')`,
  active: sql<"Y" | "N">`case when ${account.active} then 'Y' else 'N' end`,
  grade: sql<string>`${userType.id}::text`,
  gradeName: userTypeName(languageId),
  classId: sql<string>`coalesce(${department.id}::text, '')`,
  className: sql<string>`coalesce(${shownLabel("department", department, languageId)}, '')`,
  reportToId: sql<string>`coalesce((select string_agg(manager_id::text, ',' order by manager_id)
    from ${reportsTo} where account_id = ${account.id}), '')`,
  isAdmin: account.isAdmin,
  isStakeholder: account.isStakeholder,
  isReached: sql<boolean>`${and(isReached(reach), reach.caller.isOperator ? undefined : not(account.isOperator))}`,
});

export const ofItsAccount = eq(account.id, person.accountId);
const ofItsType = eq(userType.id, account.userTypeId);
const ofItsDepartment = eq(department.id, person.departmentId);

/** One page of the list, by last name. Counting apart is many times quicker than a window over all rows. */
export async function listPeople(db: Db, reach: Reach, criteria: Criteria): Promise<ListedPerson[]> {
  const { whole, ofAccountAlone } = await conditionsOf(db, reach, criteria);
  const { offset, limit } = rowWindow(criteria.fromPageNumber, criteria.toPageNumber, maxPageSize);
  // With the row before and the one after: of two people with one name, each may be on another page.
  const before = Math.min(offset, 1);
  // Also a subquery, run as part of the next one. With offset 20 and limit 10, `before` is 1 and
  // it takes 12 rows from offset 19; with offset 0 there is no row before, and it takes 11.
  const page = db
    .select({ id: person.id })
    .from(person)
    .innerJoin(account, ofItsAccount)
    .where(whole)
    .orderBy(...byName)
    .offset(offset - before)
    .limit(before + limit + 1);
  const name = sql`${person.searchFirstName} || ' ' || ${person.searchLastName}`;
  // Sorted once more, since `in` does not keep the order of the subquery. The neighbours must
  // still be among the rows here, so that a name shared with one of them can be marked.
  const found = await db
    .select({ ...listedColumns(reach, criteria.languageId), mark: markIfShared(name, loginInBrackets) })
    .from(person)
    .innerJoin(account, ofItsAccount)
    .innerJoin(userType, ofItsType)
    .leftJoin(department, ofItsDepartment)
    .where(inArray(person.id, page))
    .orderBy(...byName);
  // Drops the neighbours again: slice(1, 11) of those 12 rows, or slice(0, 10) of the 11 on the
  // first page.
  const rows = found.slice(before, before + limit);
  // A page past the end gives an empty list without counting, so the caller learns no total from
  // it.
  if (rows.length === 0) return [];
  const accounts = db.select({ totalCount: count() }).from(account);
  const total = single(
    await (ofAccountAlone
      ? accounts.where(ofAccountAlone)
      : accounts.innerJoin(person, ofItsAccount).where(whole)),
  );
  // `total` is an object with `totalCount`, so each row carries the same number: with 25 matches,
  // 25 on every row of the page.
  return rows.map((row) => ({ ...row, ...total }));
}

/**
 * Undefined stands both for an id that does not exist and for a person whom the caller does not
 * see; the two cannot be told apart from the result.
 */
export async function personRecord(
  db: Db,
  reach: Reach,
  poiId: number,
  languageId: number,
): Promise<PersonRecord | undefined> {
  const [found] = await db
    .select({
      listed: listedColumns(reach, languageId),
      person,
      account,
      dob: sql<string>`coalesce(to_char(${person.dateOfBirth}, 'MM/DD/YYYY'), '')`,
      age: sql<string>`coalesce(extract(year from age(${person.dateOfBirth}))::text, '')`,
    })
    .from(person)
    .innerJoin(account, ofItsAccount)
    .innerJoin(userType, ofItsType)
    .leftJoin(department, ofItsDepartment)
    .where(and(eq(person.id, poiId), isSeen(reach)));
  if (!found) return undefined;
  const { listed, dob, age, person: record, account: login } = found;
  // Takes `isReached` from the listed columns, where the database has worked it out, because the
  // account row does not hold it.
  const reason = whyUntouchable(reach.caller, { ...login, isReached: listed.isReached });
  // Used twice below: to add superiors whom isSuperiorIn would not find, and then to keep only
  // this person's own.
  const ownSuperiors = db
    .select({ id: reportsTo.managerId })
    .from(reportsTo)
    .where(eq(reportsTo.accountId, login.id));
  // Of one name with somebody else in the form's list, a superior is told apart here too.
  const named = db
    .select({ id: account.id, searchName: account.searchName, value: distinctName.as("value") })
    .from(account)
    .where(or(isSuperiorIn(login.clientId), inArray(account.id, ownSuperiors)))
    .as("named");
  // The filter stands outside `named` on purpose. Inside, names would be compared among the
  // person's own superiors only, and a namesake elsewhere in the form's list would go unnoticed.
  const superiors = await db
    .select({ key: sql<string>`${named.id}::text`, value: named.value })
    .from(named)
    .where(inArray(named.id, ownSuperiors))
    .orderBy(asc(named.searchName));
  // Order matters: `listed` overrides fields of the same name in `record`, and the fields below
  // override both. `loginName` is the name of the user type here, while the account's own login
  // name goes out as `signInName`. `statedCode` stands in only for a null employee code, not for
  // an empty one.
  return {
    ...record,
    ...listed,
    dob,
    age,
    gender: record.gender ?? "",
    employeeCode: record.employeeCode ?? record.statedCode ?? "",
    alternateLanguageName: record.alternateLanguage,
    accountNo: record.referenceNumber,
    userName: login.userName,
    cellPhone: login.notificationMobile ?? "",
    poiImage: login.picture ?? "no-image.png",
    loginTypeId: listed.grade,
    loginName: listed.gradeName,
    signInName: login.loginName,
    superiors,
    reportToStr: superiors.map(({ value }) => value).join(", "),
    whyUnchangeable: reason ? await screenText(db, languageId, reason.messageKey, reason.message) : "",
    passwordChangedStatus: flag(!(await opensWiderInbox(db, reach, login.id))),
  };
}
