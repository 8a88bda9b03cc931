/*
 * Shows a lookup list as a page with one grid, for kinds whose entries pair a fixed name with a
 * text per language. useListScreen supplies the query, the action column, the dialogs and the add
 * handler, and the dialogs must be rendered here for adding and editing to appear. For the action
 * kind, ManageSequence works on the same entries, or on an empty list until they have arrived.
 */
import type { ReactNode } from "react";
import { text } from "../../common/texts/labels";
import { DataGrid, labelledGridTexts } from "../../parts/grid";
import { ListPage, Panel } from "../../parts/list-page";
import { EntryName } from "./entry-name";
import type { Entry, Kind, Page } from "./kinds";
import { ManageSequence } from "./sequence-dialog";
import { SharedListNote } from "./shared-list-note";
import { useListScreen } from "./use-list-screen";

interface Props {
  kind: Kind;
  page: Page;
  heading: string;
  addLabel: string;
  nameHeader: string;
  /** Beside the search box. */
  toolbar?: ReactNode;
}

/**
 * Sorts a copy, since sort would reorder the caller's array in place. Y counts as 1 and other
 * values as 0, so rows N, Y, Y become Y, Y, N, and the two Y rows keep their order.
 */
const activeFirst = (rows: Entry[]) =>
  [...rows].sort((a, b) => Number(b.active === "Y") - Number(a.active === "Y"));

/** One list whose entries have a fixed name, and a text for each language. */
export function TranslatedList({ kind, page, heading, addLabel, nameHeader, toolbar }: Props) {
  const { entries, actions, dialogs, add } = useListScreen(kind, page);
  return (
    <ListPage title={heading} add={{ label: addLabel, id: "newIncidentAttribute", onClick: add }}>
      <Panel>
        <SharedListNote />
        <DataGrid
          id="example"
          label={heading}
          query={entries}
          rows={activeFirst}
          rowKey={(row) => row.id}
          columns={[
            {
              header: nameHeader,
              value: (row) => row.aliasName,
              cell: (row) => <EntryName entry={row} fixedName={row.name} />,
            },
            actions,
          ]}
          texts={{ ...labelledGridTexts(), number: text("sequenceNumber", "Number") }}
          search={{ by: (row) => `${row.name}\n${row.aliasName}` }}
          pageSizes
          toolbar={toolbar}
          numbered
        />
        {kind === "action" && <ManageSequence page={page} actions={entries.data ?? []} />}
      </Panel>
      {dialogs}
    </ListPage>
  );
}
