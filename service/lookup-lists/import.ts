/*
 * Turns an uploaded workbook into entries of one lookup list and reports on each row. `bulkUpload`
 * checks the claims and reads the file before a job exists, then hands `storeRows` to
 * `startImport` as the function that stores a batch. There each row becomes a `NewEntry` or a
 * `Remark`, told apart by the key `message`, and ends as inserted, unchanged or rejected. The same
 * `columns` serve to read uploads and to describe the templates, so a changed heading affects
 * both.
 */
import { maxEntries, maxLength } from "../../contract/limits";
import type { Db } from "../core/database";
import { roomIn } from "../core/list-limit";
import { Refusal } from "../core/refusal";
import { screenText } from "../core/screen-texts";
import { finderByName, oneLine } from "../core/text";
import { hiddenRow, type Remark, rejectedLines } from "../files/import-remarks";
import { hasSucceeded, notImported, type RowResult, startImport } from "../files/imports";
import { cellSeparator, readSpreadsheet, type SheetColumn, type SheetRow } from "../files/spreadsheets";
import type { Templates } from "../files/templates";
import { english, languages } from "../reference/languages";
import { userTypeNames } from "../reference/user-types";
import type { Call } from "../requests/endpoints";
import type { ImportJob } from "../tables/files";
import type { LookupKind } from "../tables/lookup-lists";
import { claimedClient } from "./entries";
import { fits, isReserved, maxEntryNameLength, takenNames } from "./names";
import { insertEntries, lockLists, type NewEntry, tables } from "./queries";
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

/** By the label keys of their translations. */
export const rowFaults = {
  lookup_rowNoName: "“Name” is empty.",
  lookup_rowLongName: "A name is longer than {count} characters.",
  lookup_rowListFull: "The list is full: it holds {count} entries.",
  lookup_rowReserved: "This name is reserved.",
  lookup_rowCategoryType: "“Category Type” can only be: {types}.",
  lookup_rowUserTypes: "“User Types” can only hold Employee, Team Lead and Manager.",
  lookup_rowCloses: "“Closes” must be Yes or No.",
};
/**
 * The message keeps its placeholders, such as `{count}`, and the values travel beside it.
 */
const bad = (messageKey: keyof typeof rowFaults, messageValues?: Remark["messageValues"]): Remark => ({
  messageKey,
  message: rowFaults[messageKey],
  messageValues,
});

type Cells = Record<string, string | undefined>;
interface Rules {
  kind: LookupKind;
  clientId: number;
  userTypes: { id: number; code: string; name: string }[];
  /** The code of a user type, by its name in any language. */
  typeNamed: (name: string) => string | undefined;
  /** Stakeholders' lists hold praise only. */
  onlyPositive: boolean;
}

/** These three give what a row says, or the reason why it is a bad row. */
function categoryFields(
  cells: Cells,
  { userTypes, typeNamed, onlyPositive }: Rules,
): Partial<NewEntry> | Remark {
  // The first type is the one an empty cell gets: Negative as a rule, Positive where only praise
  // is allowed.
  const allowed = onlyPositive ? (["Positive"] as const) : (["Negative", "Positive"] as const);
  const type = cells.type
    ? allowed.find((name) => name.toLowerCase() === cells.type?.toLowerCase())
    : allowed[0];
  if (!type) return bad("lookup_rowCategoryType", { types: allowed.join(", ") });
  // A cell may be of any length, and three names fit well into this one.
  const named = (cells.userTypes ?? "")
    .slice(0, maxLength.line)
    .split(cellSeparator)
    .map(oneLine)
    .filter(Boolean);
  const codes = named.map(typeNamed);
  if (codes.includes(undefined)) return bad("lookup_rowUserTypes");
  // Filtering the known types, rather than mapping the names, drops repeats and keeps the order of
  // the types: `Manager, Team Lead, Manager` gives two ids. An empty cell chooses all of them.
  const chosen = userTypes.filter(({ code }) => codes.length === 0 || codes.includes(code));
  return { columns: { type }, userTypeIds: chosen.map(({ id }) => id) };
}

/**
 * Also runs for locations and departments. Their sheets have no such column, so `closes` is empty
 * and they get no extra fields.
 */
function actionFields({ closes = "" }: Cells): Partial<NewEntry> | Remark {
  if (/^(y|yes|true|1)$/i.test(closes)) return { columns: { closes: true } };
  return /^(n|no|false|0|)$/i.test(closes) ? {} : bad("lookup_rowCloses");
}

function entryOf({ isHidden, cells }: SheetRow<string>, rules: Rules): NewEntry | Remark {
  if (isHidden) return hiddenRow;
  const name = oneLine(cells.name ?? "");
  if (!name) return bad("lookup_rowNoName");
  const texts = languages.map(({ id, code }) => [id, oneLine(cells[code] ?? "")] as const);
  // A filled English column replaces Name as the English label, while `name` stays the base name:
  // Name `Noise` with English `Loud noise` keeps both. Empty cells are left out, so that language
  // falls back to English.
  const entry = { name, labels: new Map([[english, name], ...texts.filter(([, text]) => text)]) };
  if (!fits(entry)) return bad("lookup_rowLongName", { count: maxEntryNameLength });
  // `claim` refuses reserved names too, but the row would then count as unchanged instead of being
  // rejected with a reason.
  if (rules.kind === "action" && isReserved(name)) return bad("lookup_rowReserved");
  const own = rules.kind === "category" ? categoryFields(cells, rules) : actionFields(cells);
  return "message" in own ? own : { ...entry, ...own };
}

async function storeRows(tx: Db, rows: SheetRow<string>[], rules: Rules) {
  const { kind, clientId } = rules;
  // Has to come first: names and free room are read next, and another upload could otherwise add
  // entries between reading and inserting.
  await lockLists(tx, clientId);
  // All rows are read first because `takenNames` looks up the names of a whole batch at once.
  const read = rows.map((row) => ({ row, entry: entryOf(row, rules) }));
  const entries = read.flatMap(({ entry }) => ("message" in entry ? [] : entry));
  const names = await takenNames(tx, kind, clientId, entries);
  const room = await roomIn(tx, tables[kind].clientId, clientId);
  const added: NewEntry[] = [];
  const results = read.map(({ row, entry }): RowResult => {
    if ("message" in entry) return { ...row, status: "rejected", remarks: [entry] };
    // `claim` remembers the names it gives out, so of two good rows with the same name in a batch
    // the second is unchanged. It comes before the test of room, so a known name is unchanged in a
    // full list too, not rejected.
    const claimed = names.claim(entry);
    if (!claimed) return { ...row, status: "unchanged" };
    // With room for 2 and three new names, the third is rejected.
    if (added.length >= room)
      return { ...row, status: "rejected", remarks: [bad("lookup_rowListFull", { count: maxEntries })] };
    added.push(claimed);
    return { ...row, status: "inserted" };
  });
  await insertEntries(tx, kind, clientId, added);
  return results;
}

async function refusalOf(db: Db, job: ImportJob, languageId: number) {
  const message = await screenText(db, languageId, "default_filenotuploadsuccessfully", notImported);
  return [message, ...(await rejectedLines(db, job, { languageId, limit: 3 }))].join("\n");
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
  // Built once per upload, so that all its batches are judged by the same user types and mode.
  const rules = {
    kind,
    clientId,
    userTypes: await userTypes(db),
    typeNamed: finderByName(userTypeNames()),
    onlyPositive: body.reqstackHolderFlag === "true",
  };
  // `finished` comes inside an object because a promise returned bare would be awaited along with
  // the start.
  const { finished } = await startImport(call, {
    kind,
    fileName: body.fileName,
    emailList: body.emailList ?? body.emailId ?? "",
    rows,
    store: (tx, batch) => storeRows(tx, batch, rules),
  });
  if (rows.length > 500) return {};
  // The page reloads its list on the answer, so a file of the usual size is in by then.
  const job = await finished;
  // A file with some good rows is answered as a success even if others were rejected; this refusal
  // is for one of which nothing went in, and it quotes at most three rejected rows.
  if (!hasSucceeded(job)) throw new Refusal(204, await refusalOf(db, job, call.caller.languageId));
  return {};
};
