import { Tabs } from "@mantine/core";
import { translated } from "../../common/labels";
import { allStatuses, type Status, statuses, statusName } from "./statuses";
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
      <Tabs.List aria-label={translated("inbox_header", "Inbox")}>
        {allStatuses.map((each) => {
          const { ids, event } = statuses[each];
          return (
            <Tabs.Tab key={each} value={each} aria-controls={ids.panel} data-button-name={event}>
              <span className="status-name">{statusName(each)}</span>{" "}
              <span className="status-count">
                {counts && (
                  <>
                    (<span id={ids.count}>{counts[each]}</span>)
                  </>
                )}
              </span>
            </Tabs.Tab>
          );
        })}
      </Tabs.List>
    </Tabs>
  );
}
