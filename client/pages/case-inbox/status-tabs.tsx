/*
 * Draws the statuses as a vertical set of tabs, each with its name and count. The chosen tab is
 * held by the caller: a click only reports through onChoose, and the highlight moves when the
 * status comes back changed.
 */
import { Tabs } from "@mantine/core";
import { textUnlessEnglish } from "../../common/labels";
import { StatusName } from "./status-name";
import { allStatuses, type Status, statuses } from "./statuses";
import type { Counts } from "./worklist";

interface Props {
  status: Status;
  counts?: Counts;
  onChoose(status: Status): void;
}

export function StatusTabs({ status, counts, onChoose }: Props) {
  return (
    <Tabs
      value={status}
      onChange={(chosen) => onChoose(chosen as Status)}
      variant="pills"
      orientation="vertical"
      className="status-tabs"
    >
      <Tabs.List aria-label={textUnlessEnglish("inbox_header", "Inbox")}>
        {allStatuses.map((each) => {
          // The panels are not rendered inside these Tabs, so aria-controls names each one by its
          // own id.
          const { ids, event } = statuses[each];
          return (
            <Tabs.Tab key={each} value={each} aria-controls={ids.panel} data-button-name={event}>
              <StatusName status={each} counts={counts} />
            </Tabs.Tab>
          );
        })}
      </Tabs.List>
    </Tabs>
  );
}
