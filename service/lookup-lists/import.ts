import type { Db } from "../core/database";
import { Refusal } from "../core/refusal";
import { oneLine } from "../core/text";
import { rejectedLines } from "../files/import-mail";
import { hasSucceeded, notImported, type RowResult, startImport } from "../files/imports";
import { readSpreadsheet, type SheetColumn, type SheetRow } from "../files/spreadsheets";
import type { Templates } from "../files/templates";
import { english, languages } from "../reference/languages";
import { userTypeNames } from "../reference/user-types";
import type { Call } from "../requests/endpoints";
import type { LookupKind } from "../tables/lookup-lists";
import { claimedClient } from "./entries";
import { cachedNames, fits, isReserved, maxEntryNameLength } from "./names";
import { insertEntries, lockLists, type NewEntry } from "./queries";
import { userTypes } from "./user-types";

const nameColumns: SheetColumn[] = [
  {
    key: "name",
    heading: "Name",
    required: true,
    hint: "The entry's name. A name that the list has already is skipped.",
  },
  ...languages.map(({ id, name, code }) => ({
    key: code,
    heading: name,
    hint:
      id === english
        ? "Only where it differs from Name."
        : `The name in ${name}. Empty: the English name is shown.`,
  })),
];

const columns: Record<LookupKind, SheetColumn[]> = {
  category: [
    ...nameColumns,
    { key: "type", heading: "Category Type", hint: "Negative or Positive. Empty: Negative." },
    {
      key: "userTypes",
      heading: "User Types",
      hint: "Employee, Team Lead, Manager, separated by commas. Empty: all three.",
    },
  ],
  location: nameColumns,
  action: [
    ...nameColumns,
    { key: "closes", heading: "Closes", hint: "Yes if the action closes a concern. Empty: No." },
  ],
  department: nameColumns,
};

export const templates: Templates = {
  "Category.xlsx": columns.category,
  "Location.xlsx": columns.location,
  "Incident_Location.xlsx": columns.location,
  "Report_Action.xlsx": columns.action,
  "Department.xlsx": columns.department,
};

type Cells = Record<string, string | undefined>;
interface Rules {
  kind: LookupKind;
  clientId: number;
  userTypes: { id: number; code: string; name: string }[];
  /** Stakeholders' lists hold praise only. */
  onlyPositive: boolean;
}

/** These three give what a row says, or the reason why it is a bad row. */
function categoryFields(cells: Cells, { userTypes, onlyPositive }: Rules): Partial<NewEntry> | string {
  const allowed = onlyPositive ? (["Positive"] as const) : (["Negative", "Positive"] as const);
  const type = cells.type
    ? allowed.find((name) => name.toLowerCase() === cells.type?.toLowerCase())
    : allowed[0];
  if (!type) return `"Category Type" must be ${allowed.join(" or ")}.`;
  const named = new Set((cells.userTypes ?? "").toLowerCase().split(/[,;]/).map(oneLine).filter(Boolean));
  const codes = new Map<string, string>(
    userTypeNames().map(({ name, value }) => [name.toLowerCase(), value]),
  );
  const chosen = userTypes.filter(
    ({ code }) => named.size === 0 || [...named].some((name) => codes.get(name) === code),
  );
  if ([...named].some((name) => !codes.has(name)))
    return `"User Types" may hold ${userTypes.map(({ name }) => name).join(", ")}.`;
  return { columns: { type }, userTypeIds: chosen.map(({ id }) => id) };
}

function actionFields({ closes = "" }: Cells): Partial<NewEntry> | string {
  if (/^(y|yes|true|1)$/i.test(closes)) return { columns: { closes: true } };
  return /^(n|no|false|0|)$/i.test(closes) ? {} : '"Closes" must be Yes or No.';
}

function entryOf(cells: Cells, rules: Rules): NewEntry | string {
  const name = oneLine(cells.name ?? "");
  if (!name) return '"Name" is empty.';
  const texts = languages.map(({ id, code }) => [id, oneLine(cells[code] ?? "")] as const);
  const entry = { name, labels: new Map([[english, name], ...texts.filter(([, text]) => text)]) };
  if (!fits(entry)) return `A name is longer than ${maxEntryNameLength} characters.`;
  const own = rules.kind === "category" ? categoryFields(cells, rules) : actionFields(cells);
  return typeof own === "string" ? own : { ...entry, ...own };
}

async function storeRows(
  tx: Db,
  rows: SheetRow<string>[],
  rules: Rules,
  cached: ReturnType<typeof cachedNames>,
) {
  const { kind, clientId } = rules;
  await lockLists(tx, clientId);
  const names = await cached.read(tx);
  const added: NewEntry[] = [];
  const results = rows.map((row): RowResult => {
    const entry = entryOf(row.cells, rules);
    if (typeof entry === "string") return { ...row, status: "rejected", reason: entry };
    if (kind === "action" && isReserved(entry.name))
      return { ...row, status: "rejected", reason: "This name is reserved." };
    const claimed = names.claim(entry);
    if (!claimed) return { ...row, status: "unchanged" };
    added.push(claimed);
    return { ...row, status: "inserted" };
  });
  await insertEntries(tx, kind, clientId, added);
  await cached.update(tx);
  return results;
}

interface Upload {
  importFileData: string;
  fileName: string;
  userId: number;
  projectId: number;
  clientId: number;
  emailId?: string;
  emailList?: string;
  reqstackHolderFlag?: string;
}

/** The handler of a list's upload. A file that cannot be read is refused at once; the rows go in in the background. */
export const bulkUpload = (kind: LookupKind) => async (call: Call<Upload>) => {
  const { db, body } = call;
  const clientId = await claimedClient(call);
  const rows = await readSpreadsheet(body.importFileData, columns[kind], call.caller);
  const rules = {
    kind,
    clientId,
    userTypes: await userTypes(db),
    onlyPositive: body.reqstackHolderFlag === "true",
  };
  const names = cachedNames(kind, clientId);
  const { finished } = await startImport(call, {
    kind,
    fileName: body.fileName,
    emailList: body.emailList ?? body.emailId ?? "",
    rows,
    store: (tx, batch) => storeRows(tx, batch, rules, names),
  });
  if (rows.length > 500) return {};
  // The page reloads its list on the answer, so a file of the usual size is in by then.
  const job = await finished;
  if (!hasSucceeded(job))
    throw new Refusal(204, [notImported, ...(await rejectedLines(db, job, 3))].join(" "));
  return {};
};
