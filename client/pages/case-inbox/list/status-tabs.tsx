/*
 * Shows the statuses as vertical tabs and reports a click through onChoose. The active tab is read
 * from the list's query, so it moves only when that query changes.
 */
import { Tabs } from "@mantine/core";
import { textUnlessEnglish } from "../../../common/texts/labels";
import { allStatuses, type Status, statuses } from "../statuses";
import { StatusName } from "./status-name";
import type { List } from "./use-worklist";

interface Props {
  list: List;
  onChoose(status: Status): void;
}

export function StatusTabs({ list, onChoose }: Props) {
  return (
    <Tabs
      value={list.query.status}
      onChange={(chosen) => onChoose(chosen as Status)}
      variant="pills"
      orientation="vertical"
      className="status-tabs"
    >
      <Tabs.List aria-label={textUnlessEnglish("inbox_header", "Inbox")}>
        {allStatuses.map((each) => {
          const { ids, event } = statuses[each];
          // aria-controls is set by hand, because the panel it names is the section that ListView
          // draws, not a panel of these Tabs.
          return (
            <Tabs.Tab key={each} value={each} aria-controls={ids.panel} data-button-name={event}>
              <StatusName status={each} list={list} />
            </Tabs.Tab>
          );
        })}
      </Tabs.List>
    </Tabs>
  );
}
