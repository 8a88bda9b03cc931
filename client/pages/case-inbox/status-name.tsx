import { type Status, statuses, statusName } from "./statuses";
import type { Counts } from "./worklist";

/** The content of a tab: the status and, once it is known, its count. */
export const StatusName = ({ status, counts }: { status: Status; counts?: Counts }) => (
  <>
    <span id={`lblInbox-${status}`} className="status-name">
      {statusName(status)}
    </span>{" "}
    <span className="status-count">
      {counts && (
        <>
          (<span id={statuses[status].ids.count}>{counts[status]}</span>)
        </>
      )}
    </span>
  </>
);
