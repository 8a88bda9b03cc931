import { and, eq, sql } from "drizzle-orm";
import { isMailbox } from "../../../contract/contact-rules";
import { phoneNumber } from "../../core/contact";
import type { Db } from "../../core/database";
import { parseDay } from "../../core/days";
import { Refusal } from "../../core/refusal";
import { mapInSlices } from "../../core/slices";
import { entryKey, finderByName } from "../../core/text";
import { formulaError } from "../../files/formula-error";
import { hiddenRow, type Remark } from "../../files/import-remarks";
import { cellSeparator } from "../../files/spreadsheets";
import { english } from "../../reference/languages";
import { userTypeNames } from "../../reference/user-types";
import type { Caller } from "../../requests/caller";
import { projectScope } from "../../requests/scope";
import { project } from "../../tables/clients";
import { labelSet } from "../../tables/languages";
import { department, lookupLabel } from "../../tables/lookup-lists";
import { faultOf, filledIn } from "../fields";
import type { Reach } from "../reach";
import { type Cells, maxCell, type Row } from "./cells";
import { type MemberKey, memberSheet } from "./columns";
import { superiorsFirst } from "./order";
import { remark } from "./remarks";

const keyOf = (typed: string) => typed.trim().toLowerCase();

/** The words that the pages show in any language, and the usual signs: a German list has M and W, a Danish one M and K. */
async function genderNames(db: Db) {
  const shown = await db
    .select({
      M: sql<string | null>`${labelSet.labels} ->> 'default_boy'`,
      F: sql<string | null>`${labelSet.labels} ->> 'default_girl'`,
    })
    .from(labelSet);
  const signs = ["F", "W", "V", "K"].map((F) => ({ M: "M", F }));
  return [...shown, ...signs, { M: "男", F: "女" }].flatMap(({ M, F }) => [
    { name: M, value: "M" as const },
    { name: F, value: "F" as const },
  ]);
}

/** What the cells of a workbook may name. A department goes by its name in any language. */
async function catalogueOf(db: Db, { caller, clientId }: Reach) {
  const projects = await db
    .select({ name: project.name, value: project.id, clientId: project.clientId })
    .from(project)
    .where(caller.isOperator ? undefined : eq(project.clientId, clientId));
  const own = caller.isAdmin ? undefined : await projectScope(db, caller);
  const departments = await db
    .select({
      name: department.name,
      label: lookupLabel.text,
      languageId: lookupLabel.languageId,
      value: { id: department.id, active: department.active },
    })
    .from(department)
    .leftJoin(lookupLabel, and(eq(lookupLabel.kind, "department"), eq(lookupLabel.entryId, department.id)))
    .where(eq(department.clientId, clientId));
  const labels = departments.map((entry) => ({ ...entry, name: entry.label }));
  const englishLabels = labels.filter(({ languageId }) => languageId === english);
  const isOwn = (one: (typeof projects)[number]) =>
    one.clientId === clientId && (own?.includes(one.value) ?? true);
  return {
    /** Where only one company can be meant, nobody has to name it. */
    onlyProjects: projects.length === 1 ? projects.map(({ value }) => value) : [],
    projectNamed: finderByName(projects.filter(isOwn)),
    othersProjectNamed: finderByName(projects.filter((one) => !isOwn(one))),
    // The last one wins. Only the English name is unique, and a base name may be older than a rename.
    departmentNamed: finderByName([...departments, ...labels, ...englishLabels]),
    typeNamed: finderByName(userTypeNames()),
    genderNamed: finderByName(await genderNames(db)),
  };
}
type Catalogue = Awaited<ReturnType<typeof catalogueOf>>;

const isOptional = new Set<string>(memberSheet.flatMap((column) => ("required" in column ? [] : column.key)));

/** Empties the optional cells that cannot be read, and gives their headings. */
function leaveOut(cells: Cells, { typeNamed, genderNamed }: Catalogue) {
  const isUnreadable: Partial<Record<MemberKey, boolean>> = {
    empId: Boolean(faultOf({ employeeCode: cells.empId })),
    gender: !genderNamed(cells.gender),
    cellPhone: !phoneNumber(cells.cellPhone),
    dob: Boolean(faultOf({ dob: cells.dob })),
    userType: typeNamed(cells.userType) !== typeNamed(cells.gradeName),
  };
  const leftOut = memberSheet.filter(
    ({ key }) => isOptional.has(key) && cells[key] && (isUnreadable[key] || cells[key].length > maxCell),
  );
  const read = { ...cells, ...Object.fromEntries(leftOut.map(({ key }) => [key, ""])) };
  return { read, leftOut: leftOut.map(({ heading }): string => heading) };
}

/** The person of a row, or all reasons why it is none. */
function interpret(cells: Cells, catalogue: Catalogue) {
  const { typeNamed, departmentNamed, projectNamed, onlyProjects, genderNamed } = catalogue;
  const type = typeNamed(cells.gradeName);
  const chosen = departmentNamed(cells.className);
  const { firstName, lastName, email } = cells;
  const faults = [
    faultOf({ firstName }) ?? [],
    faultOf({ lastName }) ?? [],
    isMailbox(email) ? [] : remark("people_rowEmail"),
    type ? [] : remark("people_rowUserType"),
    chosen ? [] : remark("people_rowDepartment"),
  ].flat();
  if (faults.length > 0 || !type || !chosen) return faults;
  const { read, leftOut } = leaveOut(cells, catalogue);
  const { middleName, address1, address2, city, state, zip, empId: employeeCode } = read;
  const optional = filledIn({
    middleName,
    address1,
    address2,
    city,
    state,
    zip,
    employeeCode,
    gender: genderNamed(read.gender),
    dateOfBirth: parseDay(read.dob),
    notificationType: read.notificationEmailId,
  });
  return {
    address: keyOf(email),
    type,
    isDepartmentActive: chosen.active,
    /** None where the row names no company and several can be meant: known people stay in theirs. */
    projectIds: [projectNamed(read.schoolName) ?? onlyProjects].flat(),
    superiors: [...new Set(read.reportToEmail.split(cellSeparator).map(keyOf))].filter(Boolean),
    phone: phoneNumber(read.cellPhone),
    person: { ...optional, firstName, lastName, departmentId: chosen.id },
    /** The headings of the cells that the person goes in without. */
    leftOut,
  };
}

export type Wanted = Exclude<ReturnType<typeof interpret>, Remark[]>;
export interface PlannedRow extends Row {
  /** The person, or why the row is rejected. */
  wanted: Wanted | Remark[];
  /** Counts the superiors above it in the same file. */
  level: number;
  /** Later rows that only name further companies of the same person. */
  further: Row[];
}

/** Apart from the company, in which a person may have several. */
const detailsOf = ({ cells }: Row) => JSON.stringify({ ...cells, schoolName: "" }).toLowerCase();

/** Joins the rows that name one person's companies, and rejects all other repeats. */
function joinRepeats(rows: PlannedRow[]): PlannedRow[] {
  const [people, codes] = [new Map<string, PlannedRow>(), new Set<string>()];
  return rows.filter((row) => {
    if (Array.isArray(row.wanted)) return true;
    const [first, code] = [people.get(row.wanted.address), keyOf(row.wanted.person.employeeCode ?? "")];
    const named = first && !Array.isArray(first.wanted) ? first.wanted.projectIds : [];
    const [company] = row.wanted.projectIds;
    if (
      first &&
      company &&
      named.length > 0 &&
      !named.includes(company) &&
      detailsOf(first) === detailsOf(row)
    ) {
      named.push(company);
      first.further.push(row);
      return false;
    }
    if (first) row.wanted = [remark("people_rowRepeated")];
    else if (code && codes.has(code)) row.wanted = [remark("people_rowRepeatedCode")];
    else {
      people.set(row.wanted.address, row);
      codes.add(code);
    }
    return true;
  });
}

const othersCompany = (company: string, { isOperator }: Caller) =>
  isOperator
    ? new Refusal(
        400,
        "Your organization has no company named {company}. Create it first, or ask the administrator of the organization that has it.",
        { messageKey: "people_noCompanyNamed", messageValues: { company } },
      )
    : new Refusal(400, "{company} is not one of your companies. Ask an administrator to import its people.", {
        messageKey: "people_othersCompany",
        messageValues: { company },
      });

const companyFormula = (row: number) =>
  new Refusal(
    400,
    "In row {row}, the formula under Company Name has no result. Correct it, or open the file in your spreadsheet program and save it there. Then import it again.",
    { messageKey: "people_companyFormula", messageValues: { row } },
  );

/** Checks all that needs no stored person. A company that the caller does not reach refuses the whole file. */
export async function planImport(db: Db, reach: Reach, sheet: Row[]): Promise<PlannedRow[]> {
  const catalogue = await catalogueOf(db, reach);
  const rows = await mapInSlices(sheet, ({ rowNumber, isHidden, cells }) => {
    const company = cells.schoolName;
    if (company === formulaError) throw companyFormula(rowNumber);
    if (entryKey(company) && !catalogue.projectNamed(company))
      throw catalogue.othersProjectNamed(company)
        ? othersCompany(company, reach.caller)
        : new Refusal(1001, company);
    const wanted = isHidden ? [hiddenRow] : interpret(cells, catalogue);
    return { rowNumber, cells, level: 0, further: [], wanted };
  });
  return superiorsFirst(joinRepeats(rows));
}
