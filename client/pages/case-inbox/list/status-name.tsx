import { type Status, statuses, statusName } from "../statuses";
import { type List, tabCount } from "./use-worklist";

/** The content of a tab: the status and, once it is known, its count. What a link has found counts nothing. */
export const StatusName = ({ status, list }: { status: Status; list: List }) => (
  <>
    <span id={`lblInbox-${status}`} className="status-name">
      {statusName(status)}
    </span>{" "}
    <span className="status-count">
      {list.counts?.[status] !== undefined && list.query.search?.kind !== "concern" && (
        <>
          (<span id={statuses[status].ids.count}>{tabCount(list, status)}</span>)
        </>
      )}
    </span>
  </>
);
