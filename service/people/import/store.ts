import { eq } from "drizzle-orm";
import type { Db } from "../../core/database";
import type { RowResult } from "../../files/imports";
import { account, person } from "../../tables/people";
import { adopt, changedMobile, makesCircle, membersOf, replaceSuperiors, setUserType } from "../changes";
import { changeRights } from "../last-administrator";
import { createMembers, fullName, hasAdministrator, userTypeIds } from "../members";
import { type Reach, whyUntouchable } from "../reach";
import { openCompanies } from "./companies";
import { type Known, type KnownMember, knownPeople } from "./known";
import { circle, type PlannedRow, type Wanted } from "./plan";

export interface Target {
  reach: Reach;
  /** For the new people whose row names no company. */
  projectId: number;
  languageId: number;
  /** How many new people the organisation may still write to today. */
  mayWelcome(tx: Db): Promise<number>;
  welcome(tx: Db, accountIds: number[]): Promise<unknown>;
}

type ValidRow = PlannedRow & { wanted: Wanted };
type Outcome = Pick<RowResult, "status" | "reason">;
const rejected = (reason: string): Outcome => ({ status: "rejected", reason });
export const movedReason = "Moved to another company.";
const noMailsLeft =
  "A new organisation may add few people a day. Please upload the file again tomorrow, or ask the operator of this service to release it.";

const unprovedAddress =
  "Email was chosen by a user who has not proved it, so User Type is not raised. Its owner can confirm it in the own profile.";

const unprovedSuperior =
  "Report to emailId was chosen by a user who has not proved it. Its owner can confirm it in the own profile.";

/** Members choose their own address and login name, so one could wait under that of a future manager. */
const onlyClaims = (holder: Pick<KnownMember, "emailId" | "hasUnprovedAddress">, address: string) =>
  holder.hasUnprovedAddress || holder.emailId?.toLowerCase() !== address;

function superiorFault(name: string, wanted: Wanted, known: Known): string | undefined {
  const found = known.superiors.get(name);
  if (found && known.members.get(wanted.address)?.superiorIds.includes(found.id)) return undefined;
  if (!found?.isOffered) return "Report to emailId is no active team lead or manager of this organisation.";
  // A superior also reads the inboxes of the responders below.
  if (wanted.type !== "ST" && onlyClaims(found, name)) return unprovedSuperior;
}

function conflictOf(wanted: Wanted, known: Known): string | undefined {
  const member = known.members.get(wanted.address);
  if (member && !member.isReached) return "Email belongs to somebody whom you cannot change.";
  if (member && userTypeIds[wanted.type] > member.userTypeId && onlyClaims(member, wanted.address))
    return unprovedAddress;
  const owner = known.ownerOfCode.get(wanted.person.employeeCode?.toLowerCase() ?? "");
  if (owner && owner !== member?.id) return "Emp ID belongs to somebody else.";
  if (!wanted.isDepartmentActive && member?.departmentId !== wanted.person.departmentId)
    return "Department is inactive.";
  return wanted.superiors.map((name) => superiorFault(name, wanted, known)).find(Boolean);
}

/** Writes only what differs. An import never changes an address, a status or the administrator's flag. */
async function update(
  tx: Db,
  { reach, welcome }: Target,
  member: KnownMember,
  { wanted }: ValidRow,
  superiorIds: number[],
): Promise<Outcome> {
  const notificationMobile = wanted.phone ?? member.notificationMobile;
  const userName = fullName(wanted.person);
  // An import lists the organisation's own people, among whom only leads of stakeholders stay as they are.
  const isStakeholder = member.isStakeholder && wanted.type !== "ST" && member.userTypeId !== userTypeIds.ST;
  const differs = {
    record: Object.entries(wanted.person).some(
      ([key, value]) => member.record[key as keyof Wanted["person"]] !== value,
    ),
    login: userName !== fullName(member.record) || notificationMobile !== member.notificationMobile,
    type: userTypeIds[wanted.type] !== member.userTypeId || isStakeholder !== member.isStakeholder,
    origin: member.isSelfRegistered,
    companies: wanted.projectIds.some((id) => !member.projectIds.includes(id)),
    superiors:
      superiorIds.length > 0 && superiorIds.toSorted().join() !== member.superiorIds.toSorted().join(),
  };
  if (!Object.values(differs).includes(true)) return { status: "unchanged" };
  const reason = whyUntouchable(reach.caller, member);
  if (reason) return rejected(reason);
  if (member.isAdmin && wanted.type !== "HM")
    return rejected(
      "An administrator keeps the user type Manager until somebody ends that in the user list.",
    );
  if (differs.superiors && (await makesCircle(tx, [member.id], superiorIds))) return rejected(circle);
  const isRaised = await setUserType(tx, member, wanted.type, { isStakeholder });
  if (differs.record) await tx.update(person).set(wanted.person).where(eq(person.id, member.personId));
  const login = { userName, ...changedMobile(member, notificationMobile) };
  if (differs.login) await tx.update(account).set(login).where(eq(account.id, member.id));
  const isMoved = differs.companies && (await openCompanies(tx, member, wanted.projectIds));
  if (differs.superiors) await replaceSuperiors(tx, [member.id], superiorIds);
  if (differs.origin) await adopt(tx, member.id);
  if (differs.origin || isRaised) await welcome(tx, [member.id]);
  return { status: "updated", ...(isMoved && { reason: movedReason }) };
}

/** No screen could name a client's first administrator: it is the first manager whom the operator imports. */
async function appointAdministrator(tx: Db, reach: Reach, personId: number) {
  if (!reach.caller.isOperator || (await hasAdministrator(tx, reach.clientId))) return;
  for (const member of await membersOf(tx, reach, [personId]))
    await setUserType(tx, member, "HM", { isAdmin: true });
}

const companiesOf = ({ projectIds: [first, ...others] }: Wanted, target: Target): [number, ...number[]] => [
  first ?? target.projectId,
  ...others,
];

async function add(tx: Db, target: Target, rows: (ValidRow & { superiorIds: number[] })[]) {
  const made = await createMembers(
    tx,
    rows.map(({ wanted, cells, superiorIds }) => ({
      clientId: target.reach.clientId,
      projectIds: companiesOf(wanted, target),
      userTypeCode: wanted.type,
      account: {
        loginName: cells.email,
        emailId: cells.email,
        notificationMobile: wanted.phone ?? null,
        hasOthersMobile: true,
        languageId: target.languageId,
      },
      person: wanted.person,
      reportsTo: superiorIds,
    })),
  );
  const firstManager = made[rows.findIndex(({ wanted }) => wanted.type === "HM")];
  if (firstManager) await appointAdministrator(tx, target.reach, firstManager.personId);
  if (made.length > 0)
    await target.welcome(
      tx,
      made.map(({ accountId }) => accountId),
    );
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
    const member = known.members.get(wanted.address);
    const superiorIds = [...new Set(wanted.superiors.flatMap((name) => known.superiors.get(name)?.id ?? []))];
    const conflict = conflictOf(wanted, known);
    let outcome: Outcome = { status: "inserted" };
    if (conflict) outcome = rejected(conflict);
    else if (member) outcome = await update(tx, target, member, row, superiorIds);
    else added.push({ ...row, superiorIds });
    const projectId = String(wanted.projectIds[0] ?? member?.projectId ?? target.projectId);
    results.push({
      rowNumber,
      ...outcome,
      cells: { ...cells, projectId, clientId: String(target.reach.clientId) },
    });
  }
  const mayAdd = added.length > 0 ? await target.mayWelcome(tx) : 0;
  await add(tx, target, added.slice(0, mayAdd));
  const tooMany = new Set(added.slice(mayAdd).map(({ rowNumber }) => rowNumber));
  return results.map((row) => (tooMany.has(row.rowNumber) ? { ...row, ...rejected(noMailsLeft) } : row));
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
      typeof wanted === "string" ? [{ rowNumber, cells, ...rejected(wanted) }] : [],
    );
    const valid = rows.filter((row): row is ValidRow => typeof row.wanted !== "string");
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
