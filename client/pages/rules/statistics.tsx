/*
 * Asks the service for statistics on the people that a set of rules selects, and shows them as a
 * record count above a grid of five columns. EventSummary builds the request body from an event,
 * gives it to useService, and passes the query on to StatisticsGrid inside a dialog. The count and
 * the rows both come from that one query, so they always belong to the same answer.
 */
import type { ListedEvent } from "../../../contract/notices/events";
import type { Answer } from "../../../contract/subjects";
import { asOperation } from "../../common/request/answer-texts";
import { type Query, useService } from "../../common/request/use-service";
import { requestContext } from "../../common/signed-in/user";
import { DialogFrame } from "../../parts/dialog-frame";
import { DataGrid } from "../../parts/grid";
import classes from "./rules.module.css";

export type Statistics = Answer<"restMatrelWsUrl", "loadRuleDataExportDetails">;

/** How many people the rules select. */
export const totalRecords = (answer: Statistics | undefined) =>
  answer?.ruleDataExportDetails?.[0]?.totalRecords ?? 0;

interface GridProps {
  query: Query<Statistics>;
  /** Of the five columns. */
  headers: [string, string, string, string, string];
  empty: string;
  pageSize?: number;
}

/**
 * The count line appears only once there is data. A count of 0, or an answer without a first
 * detail row, gives the grid an empty array whatever rows came back.
 */
export const StatisticsGrid = ({ query, headers, empty, pageSize = 6 }: GridProps) => (
  <>
    {query.data && (
      <p className={classes.count}>
        # Records (all) <strong id="totalRecords">{totalRecords(query.data)}</strong>
      </p>
    )}
    <DataGrid
      label="Statistics"
      query={query}
      rows={(answer) => (totalRecords(answer) > 0 ? answer.ruleDataExportDetails : [])}
      pageSize={pageSize}
      sortable={false}
      texts={{ empty }}
      columns={[
        { header: headers[0], value: (row) => row.columnName },
        { header: headers[1], value: (row) => row.minValue },
        { header: headers[2], value: (row) => row.maxValue },
        { header: headers[3], value: (row) => row.averageValue },
        { header: headers[4], value: (row) => row.standardDeviation },
      ]}
    />
  </>
);

/** The request for the statistics, and with them the count, of the people that an event reaches. */
export function eventStatisticsRequest({ eventId, ruleIds }: ListedEvent) {
  const { clientId, userId, projectId } = requestContext();
  // An empty ruleIds becomes "-1" just like a missing one, because || is used and not ??.
  return {
    clientId,
    userId,
    projectId: Number(projectId),
    ruleIds: ruleIds || "-1",
    resultOutputColumns: null,
    dataSource: -1,
    eventId,
  };
}

interface SummaryProps {
  /** The dialog is open while there is one. */
  event: ListedEvent | undefined;
  onClose(): void;
}

export function EventSummary({ event, onClose }: SummaryProps) {
  // Without an event there is no body, and the same condition keeps the dialog closed.
  const body = event && eventStatisticsRequest(event);
  // The call and the handling of its answer share this name, so they cannot drift apart.
  const name = "loadRuleDataExportDetails";
  const query = useService("restMatrelWsUrl", name, body, asOperation(name));
  return (
    <DialogFrame id="event_summary" title="Event Summary" size="lg" opened={Boolean(event)} onClose={onClose}>
      <StatisticsGrid
        query={query}
        headers={["Column Name", "Min value", "Max value", "average value", "Std. deviation"]}
        empty="No Record(s) Found"
        pageSize={5}
      />
    </DialogFrame>
  );
}
