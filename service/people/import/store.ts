import { and, asc, eq, inArray, notInArray, type SQL, sql } from "drizzle-orm";
import { plainNumber } from "../../../contract/contact-rules";
import type { Config } from "../../core/config";
import { type Db, isOneOf } from "../../core/database";
import { Refusal } from "../../core/refusal";
import { type Remark, remarkOf } from "../../files/import-remarks";
import type { RowResult } from "../../files/imports";
import { changeOwn } from "../../requests/scope";
import { project } from "../../tables/clients";
import { account, accountProject, person } from "../../tables/people";
import { changeContacts } from "../address";
import { setCompanies } from "../companies";
import { mailCredentials } from "../credentials-mail";
import { changeRights } from "../last-administrator";
import { type KnownMember, membersOf } from "../load-members";
import { lockAddresses } from "../matching";
import { createMembers, fullName, hasAdministrator, userTypeIds } from "../members";
import { setUserType } from "../position";
import { type Reach, whyUntouchable } from "../reach";
import { rename } from "../rename";
import { makesCircle, replaceSuperiors } from "../superiors";
import { type Known, knownPeople } from "./known";
import { superiorHeading } from "./order";
import type { PlannedRow, Wanted } from "./plan";
import { remark } from "./remarks";

export interface Target {
  /** Without it, nobody is written to: the demo's people are invented. */
  config?: Config;
  reach: Reach;
  /** The one that the caller is working in, as an example for new people whose row names none. */
  company: string;
  languageId: number;
  /** The stored people whom the rows so far have named. */
  named: Set<number>;
}

type ValidRow = PlannedRow & { wanted: Wanted };
type Outcome = Pick<RowResult, "status" | "remarks">;
const rejected = (remarks: Remark[]): Outcome => ({ status: "rejected", remarks });

const welcome = async (tx: Db, { config, reach }: Target, accountIds: number[]) =>
  config && mailCredentials(tx, config, reach.clientId, isOneOf(account.id, accountIds));

/** The stored person whom a row names, or why it cannot go in. */
function memberOf({ named, company }: Target, wanted: Wanted, known: Known) {
  const member = known.member(wanted);
  if (member instanceof Refusal) return [remarkOf(member)];
  const keepsDepartment = member?.departmentId === wanted.person.departmentId;
  // To the organisation, who merely joined by the link for stakeholders is new, too.
  const isNew = !member || (member.isStakeholder && member.userTypeId === userTypeIds.ST);
  const faults = [
    member && named.has(member.id) ? remark("people_rowSamePerson") : [],
    member && !member.isReached ? remark("people_rowOutOfReach") : [],
    wanted.isDepartmentActive || keepsDepartment ? [] : remark("people_rowDepartmentInactive"),
    isNew && wanted.projectIds.length === 0 ? remark("people_rowNoCompany", { company }) : [],
  ].flat();
  if (faults.length > 0) return faults;
  if (member) named.add(member.id);
  return member;
}

/** Whoever has left gives the employee code up to whom the list names by it now. */
async function freeCodes(tx: Db, { clientId }: Reach, people: Wanted["person"][]) {
  const codes = people.flatMap(({ employeeCode }) => employeeCode?.toLowerCase() ?? []);
  const inactive = tx.select({ id: account.id }).from(account).where(eq(account.active, false));
  const holds = and(eq(person.clientId, clientId), inArray(sql`lower(${person.employeeCode})`, codes));
  await tx
    .update(person)
    .set({ employeeCode: null })
    .where(and(holds, inArray(person.accountId, inactive)));
}

/** Somebody who answers reports before and after the row. Administrators do so in all companies. */
const staysResponder = ({ active, isAdmin, userTypeId }: KnownMember, { type }: Wanted) =>
  active && !isAdmin && userTypeId !== userTypeIds.ST && type !== "ST";

async function companyNames(tx: Db, which: SQL | undefined) {
  const found = await tx.select({ name: project.name }).from(project).where(which).orderBy(asc(project.name));
  return found.map(({ name }) => name).join(", ");
}

/** Another way to write a number is no news to its owner. */
const dialled = (phone?: string | null) => plainNumber(phone ?? "").replace(/[^\d+]/g, "");

/** Writes only what differs. An import never changes an address, a status or the administrator's flag. */
async function update(
  tx: Db,
  target: Target,
  member: KnownMember,
  { wanted }: ValidRow,
  superiorIds: number[],
): Promise<Outcome> {
  const { reach, config } = target;
  const userName = fullName(wanted.person);
  // An import lists the organisation's own people, among whom only leads of stakeholders stay as they are.
  const isStakeholder = member.isStakeholder && wanted.type !== "ST" && member.userTypeId !== userTypeIds.ST;
  const differs = {
    record: Object.entries(wanted.person).some(
      ([key, value]) => member.record[key as keyof Wanted["person"]] !== value,
    ),
    name: userName !== fullName(member.record),
    phone: Boolean(wanted.phone) && dialled(wanted.phone) !== dialled(member.notificationMobile),
    type: userTypeIds[wanted.type] !== member.userTypeId || isStakeholder !== member.isStakeholder,
    companies: wanted.projectIds.some((id) => !member.projectIds.includes(id)),
    superiors:
      superiorIds.length > 0 && superiorIds.toSorted().join() !== member.superiorIds.toSorted().join(),
  };
  if (!Object.values(differs).includes(true)) return { status: "unchanged" };
  // Who uploads a staff list mostly stands in it, too.
  if (member.id === reach.caller.userId) return { status: "unchanged", remarks: [remark("people_rowOwn")] };
  const reason = whyUntouchable(reach.caller, member);
  if (reason) return rejected([reason]);
  if (member.isAdmin && wanted.type !== "HM") return rejected([remark("people_rowAdministrator")]);
  if (differs.type && wanted.type !== "ST" && wanted.projectIds.length === 0) {
    // Another one as the example would move them there.
    const company = await companyNames(tx, eq(project.id, member.projectId));
    return rejected([remark("people_rowNoCompany", { company })]);
  }
  const isCircle = differs.superiors && (await makesCircle(tx, [member.id], superiorIds));
  if (isCircle) wanted.leftOut.push(superiorHeading);
  const choosesAnew = await setUserType(tx, member, wanted.type, { isStakeholder });
  if (wanted.person.employeeCode !== member.record.employeeCode) await freeCodes(tx, reach, [wanted.person]);
  if (differs.record) await changeOwn(tx, person, { ...member, id: member.personId }, wanted.person);
  if (differs.name) await rename(tx, member, userName);
  if (differs.phone && config) await changeContacts(tx, config, member, { notificationMobile: wanted.phone });
  const [first, ...others] = differs.companies || differs.type ? wanted.projectIds : [];
  const isMoved = first !== undefined && (await setCompanies(tx, member, [first, ...others]));
  // Those of the earlier company would look after the inbox of the new one.
  const isNewThere = isMoved && !member.projectIds.includes(first);
  if ((differs.superiors && !isCircle) || (isNewThere && superiorIds.length === 0))
    await replaceSuperiors(tx, [member.id], superiorIds);
  if (choosesAnew || (member.isStakeholder && !isStakeholder)) await welcome(tx, target, [member.id]);
  const isResponder = staysResponder(member, wanted);
  const mayWantBoth = others.length === 0 && isResponder;
  // With both in mind, the remark about the move tells of the earlier company.
  const told = mayWantBoth ? [...wanted.projectIds, member.projectId] : wanted.projectIds;
  const closed =
    first !== undefined && isResponder ? member.projectIds.filter((id) => !told.includes(id)) : [];
  const companies = closed.length > 0 && (await companyNames(tx, inArray(project.id, closed)));
  const remarks = [
    isMoved ? remark(mayWantBoth ? "people_rowMovedResponder" : "people_rowMoved") : [],
    companies ? remark("people_rowNoLongerReads", { companies }) : [],
    differs.name ? remark("people_rowRenamed") : [],
    differs.type ? remark("people_rowRetyped") : [],
  ].flat();
  return { status: "updated", remarks };
}

/** No screen could name a client's first administrator: it is the first manager whom the operator imports. */
async function appointAdministrator(tx: Db, reach: Reach, personId: number) {
  if (!reach.caller.isOperator || (await hasAdministrator(tx, reach.clientId))) return;
  for (const member of await membersOf(tx, reach, [personId]))
    await setUserType(tx, member, "HM", { isAdmin: true });
}

async function add(tx: Db, target: Target, rows: (ValidRow & { superiorIds: number[] })[]) {
  await freeCodes(
    tx,
    target.reach,
    rows.map(({ wanted }) => wanted.person),
  );
  const made = await createMembers(
    tx,
    rows.map(({ wanted, cells, superiorIds }) => ({
      clientId: target.reach.clientId,
      // Rows of new people without a company have been rejected.
      projectIds: wanted.projectIds as [number, ...number[]],
      userTypeCode: wanted.type,
      account: {
        loginName: cells.email,
        emailId: cells.email,
        notificationMobile: wanted.phone ?? null,
        languageId: target.languageId,
      },
      person: wanted.person,
      reportsTo: superiorIds,
    })),
  );
  const firstManager = made[rows.findIndex(({ wanted }) => wanted.type === "HM")];
  if (firstManager) await appointAdministrator(tx, target.reach, firstManager.personId);
  if (made.length > 0)
    await welcome(
      tx,
      target,
      made.map(({ accountId }) => accountId),
    );
}

/**
 * The ids of the superiors whom a row names by an address. "Holm, manager" is a name and a title, though somebody may sign
 * in as "manager". One who has become inactive since may stay.
 */
function superiorsOf({ superiors, leftOut }: Wanted, known: Known, member?: KnownMember) {
  const ids = superiors.map((name) => {
    const found = name.includes("@") ? known.superior(name) : undefined;
    return found && (found.isOffered || member?.superiorIds.includes(found.id)) ? found.id : undefined;
  });
  if (ids.includes(undefined)) leftOut.push(superiorHeading);
  return [...new Set(ids)].filter((id) => id !== undefined);
}

/** A list of one company leaves the others out, so it closes none. Says what stays open, and how to end it. */
async function companyRemarks(tx: Db, { reach }: Target, member: KnownMember, wanted: Wanted) {
  const named = wanted.projectIds;
  if (named.length === 0 || whyUntouchable(reach.caller, member)) return [];
  // As employees for a moment, leads of stakeholders would come to read more than praise.
  if (member.isStakeholder || !staysResponder(member, wanted)) return [];
  if (member.projectIds.every((id) => named.includes(id))) return [];
  const open = tx
    .select({ id: accountProject.projectId })
    .from(accountProject)
    .where(eq(accountProject.accountId, member.id));
  const companies = await companyNames(tx, and(inArray(project.id, open), notInArray(project.id, named)));
  return companies ? [remark("people_rowAlsoReads", { companies })] : [];
}

/** Stores rows that do not report to each other. */
async function storeLevel(tx: Db, target: Target, rows: ValidRow[]): Promise<RowResult[]> {
  const known = await knownPeople(
    tx,
    target.reach,
    rows.map(({ wanted }) => wanted),
  );
  const results: RowResult[] = [];
  const added = [];
  for (const row of rows) {
    const { rowNumber, cells, wanted } = row;
    const member = memberOf(target, wanted, known);
    const isRejected = Array.isArray(member);
    const superiorIds = isRejected ? [] : superiorsOf(wanted, known, member);
    let outcome: Outcome = { status: "inserted" };
    if (isRejected) outcome = rejected(member);
    else if (member) outcome = await update(tx, target, member, row, superiorIds);
    else added.push({ ...row, superiorIds });
    const projectId = wanted.projectIds[0] ?? (isRejected ? undefined : member?.projectId);
    results.push({
      rowNumber,
      ...(await withRemarks(tx, target, outcome, wanted, isRejected ? undefined : member)),
      cells: { ...cells, projectId: String(projectId ?? ""), clientId: String(target.reach.clientId) },
    });
  }
  await add(tx, target, added);
  return results;
}

/** Says of a row that went in what did not. */
async function withRemarks(
  tx: Db,
  target: Target,
  outcome: Outcome,
  wanted: Wanted,
  member?: KnownMember,
): Promise<Outcome> {
  if (outcome.status === "rejected") return outcome;
  const columns = [...new Set(wanted.leftOut)].join(", ");
  const remarks = [
    outcome.remarks ?? [],
    member ? await companyRemarks(tx, target, member, wanted) : [],
    columns ? remark("people_rowLeftOut", { columns }) : [],
    member && member.onRecord !== wanted.address ? remark("people_rowOtherEmail") : [],
    member?.active === false ? remark("people_rowInactive") : [],
  ].flat();
  return { ...outcome, remarks };
}

/** The rows that name further companies share the outcome, but add nobody. */
function withFurtherRows(results: RowResult[], rows: PlannedRow[]): RowResult[] {
  const further = new Map(rows.map((row) => [row.rowNumber, row.further]));
  return results.flatMap((result) => [
    result,
    ...(further.get(result.rowNumber) ?? []).map(({ rowNumber, cells }) => ({
      ...result,
      rowNumber,
      cells: { ...result.cells, ...cells },
      status: result.status === "inserted" ? "updated" : result.status,
    })),
  ]);
}

/** Stores one batch of planned rows, superiors first. */
export const storeRows = (db: Db, target: Target, rows: PlannedRow[]): Promise<RowResult[]> =>
  changeRights(db, target.reach.clientId, async (tx) => {
    const results = rows.flatMap(({ rowNumber, cells, wanted }): RowResult[] =>
      Array.isArray(wanted) ? [{ rowNumber, cells, ...rejected(wanted) }] : [],
    );
    const valid = rows.filter((row): row is ValidRow => !Array.isArray(row.wanted));
    await lockAddresses(
      tx,
      target.reach.clientId,
      valid.map(({ wanted }) => wanted.address),
    );
    for (const level of new Set(valid.map((row) => row.level)))
      results.push(
        ...(await storeLevel(
          tx,
          target,
          valid.filter((row) => row.level === level),
        )),
      );
    return withFurtherRows(results, rows);
  });
