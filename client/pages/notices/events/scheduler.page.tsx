/*
 * Draws a preview of a job list inside the shared schedule frame. The grid is filled from
 * constants in this module, and no request is made. The only state is whether the search row is
 * shown above the grid, which the magnifier button in the last column's header toggles. The page
 * mounts itself when the module is loaded.
 */
import { Button, Checkbox, TextInput } from "@mantine/core";
import { IconSearch } from "@tabler/icons-react";
import { useState } from "react";
import { openInnerPage } from "../../../frame/inner-page";
import { DataGrid, rowActions } from "../../../parts/grid";
import { IconButton } from "../../../parts/icon-button";
import { Panel } from "../../../parts/list-page";
import classes from "../notices.module.css";
import { ScheduleSketch } from "./schedule-sketch";

/**
 * The order matters: column i shows cell i of a sample, so a new header needs a value at the same
 * place in each sample. The texts also label the search fields and serve as their keys, so they
 * must differ.
 */
const headers = ["Job Name", "Event Name", "Frequency"];
const samples = [
  ["Sample day job", "Sample event", "Day"],
  ["Sample night job", "Sample event", "Night"],
];

const searchRow = (
  <div className={classes.searchRow}>
    {headers.map((header) => (
      <TextInput key={header} aria-label={header} placeholder={header} />
    ))}
    <Button variant="light">Search</Button>
  </div>
);

function Scheduler() {
  const [isSearching, setSearching] = useState(false);
  return (
    <ScheduleSketch title="Scheduler">
      <Panel title="Scheduler" actions={<Checkbox label="Show Inactive Jobs" />}>
        <DataGrid
          label="Scheduler"
          rows={samples}
          pageSize={false}
          sortable={false}
          toolbar={isSearching && searchRow}
          columns={[
            ...headers.map((header, i) => ({ header, value: (job: string[]) => job[i] })),
            rowActions<string[]>({
              header: (
                <IconButton icon={IconSearch} label="Search" onClick={() => setSearching(!isSearching)} />
              ),
              // An empty row would yield "" instead of undefined.
              name: ([name = ""]) => name,
              editLabel: "Edit Scheduler",
              // Compares by identity, not by content, so it relies on the grid handing back the
              // very array from samples. Only the first job leads to the detail page; editing the
              // second does nothing.
              edit: (job) => job === samples[0] && location.assign("scheduler_event"),
              toggle: { isActive: () => true, onClick() {} },
            }),
          ]}
        />
      </Panel>
    </ScheduleSketch>
  );
}

openInnerPage(<Scheduler />, "Orvix - Scheduler");
