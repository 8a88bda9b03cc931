/*
 * Shows the window behind a profile link or icon as a table in a dialog. Content picks one of
 * three views by the keys that the given window has, and each view makes its own request for the
 * customer's poiId. Two of them bring their data into name and value pairs for a table of two
 * columns, while History takes its columns from the window. Content is mounted only while a window
 * is set, so a closed dialog holds no view.
 */
import { Button } from "@mantine/core";
import type { ReactNode } from "react";
import { asOperation } from "../../../common/request/answer-texts";
import { useService } from "../../../common/request/use-service";
import { DialogFrame } from "../../../parts/dialog-frame";
import { FormButtons } from "../../../parts/form/record-form";
import { type Column, DataGrid } from "../../../parts/grid";
import { noRecords } from "../page-parts";
import classes from "./profile.module.css";
import type {
  HistoryWindow,
  ProfileWindow,
  RecordRow,
  RecordWindow,
  VerificationWindow,
} from "./profile-windows";

const root = "restBqCustomerProfileWsUrl";
const plainTable = { pageSize: false, sortable: false, texts: noRecords } as const;
/**
 * The operation's texts are spread last, so an entry of theirs named empty would replace the one
 * given here.
 */
const options = (operation: string) => ({ empty: [200, 201], ...asOperation(operation) });

type Of<Window> = { poiId: string; shown: Window };
type Pair = { name: string; value: ReactNode };

/**
 * The right column has a cell but no value, because a pair can hold an element instead of text.
 */
const pairColumns = ([left, right]: [string, string]): Column<Pair>[] => [
  { header: left, value: (row) => row.name },
  { header: right, cell: (row) => row.value, stays: true },
];

function getCellWithData(record: object, key: string) {
  // Null and undefined become "", and so does the text "null" on the next line. Other values keep
  // their text: 0 gives "0" and false gives "false".
  const value = String((record as Record<string, unknown>)[key] ?? "");
  return value === "null" ? "" : value;
}

function Verification({ poiId, shown: { title, tableName } }: Of<VerificationWindow>) {
  const query = useService(
    root,
    "getCustomerProfileLinkDetails",
    { poiId, tableName },
    options("getCustomerProfileLinkDetails"),
  );
  return (
    <DataGrid
      {...plainTable}
      label={title}
      query={query}
      rows={(answer): Pair[] | undefined => answer.customerProfileDetails}
      columns={pairColumns(["Column", "Value"])}
    />
  );
}

/**
 * A row's second part is either the key of a field in the answer or an object with a listBox id.
 * The latter gives a select without options, whatever the record holds.
 */
function pairOf(record: object, [name, key]: RecordRow): Pair {
  if (typeof key === "string") return { name, value: getCellWithData(record, key) };
  return {
    name,
    value: <select id={key.listBox} className={classes.listBox} aria-label={name} multiple size={2} />,
  };
}

/**
 * The whole answer is the record: each configured row reads one field from it. This happens only
 * for response code 100, as number or as text; another code gives no rows, and the grid has the
 * texts of noRecords for that case.
 */
function OneRecord({ poiId, shown: { title, endpoint, headings, rows } }: Of<RecordWindow>) {
  const query = useService(root, endpoint, { poiId }, options(endpoint));
  return (
    <DataGrid
      {...plainTable}
      label={title}
      query={query}
      rows={(answer) => (Number(answer.responseCode) === 100 ? rows.map((row) => pairOf(answer, row)) : [])}
      columns={pairColumns(headings)}
    />
  );
}

/**
 * The window's columns map a field of the history rows to its heading, and their order is the
 * order in the table. The fields callNotes and notes are the ones marked with stays.
 */
function History({ poiId, shown: { title, endpoint, columns } }: Of<HistoryWindow>) {
  const query = useService(root, endpoint, { poiId }, options(endpoint));
  return (
    <DataGrid
      {...plainTable}
      label={title}
      query={query}
      rows={(answer): object[] | undefined => answer.history}
      columns={Object.entries(columns).map(([key, header]) => ({
        header,
        value: (row: object) => getCellWithData(row, key),
        minWidth: 110,
        stays: key === "callNotes" || key === "notes" || undefined,
      }))}
    />
  );
}

function Content({ poiId, shown }: Of<ProfileWindow>) {
  // The kinds of window are told apart by their keys alone: tableName means a verification, rows a
  // single record, and what remains is a history. A new kind needs a key of its own and a test
  // before the last case.
  if ("tableName" in shown) return <Verification poiId={poiId} shown={shown} />;
  return "rows" in shown ? (
    <OneRecord poiId={poiId} shown={shown} />
  ) : (
    <History poiId={poiId} shown={shown} />
  );
}

/** The window of all links and icons. Its given ids are others for a verification. */
export function ProfileDialog({
  poiId,
  shown,
  onClose,
}: Of<ProfileWindow | undefined> & { onClose(): void }) {
  // While nothing is shown, the second set of ids applies, the same as for a record or a history.
  const [id, titleId, contentId] =
    shown && "tableName" in shown
      ? ["profile-addr", "lblProfileHyperLinkData", "dvProfileHyperLinkData"]
      : ["leftIconDataContainer", "lblDraggableDiv", "dvLeftIconData"];
  return (
    <DialogFrame
      id={id}
      titleId={titleId}
      onClose={onClose}
      title={shown?.title}
      size={shown?.size ?? "md"}
      opened={Boolean(shown)}
    >
      <div id={contentId}>{shown && <Content poiId={poiId} shown={shown} />}</div>
      <FormButtons>
        <Button variant="default" onClick={onClose}>
          Cancel
        </Button>
      </FormButtons>
    </DialogFrame>
  );
}
