import { Button, UnstyledButton } from "@mantine/core";
import { IconX } from "@tabler/icons-react";
import { Fragment } from "react";
import { text } from "../../../common/texts/labels";
import { IconButton } from "../../../parts/icon-button";
import { countedReports } from "../moves";
import type { InboxState } from "../use-inbox";
import type { BulkMoves } from "./use-bulk-moves";
import { pageSize } from "./use-worklist";

/** The numbers of the concerns that stay for one reason, or how many. Each opens its case. */
function Staying({ staying, inbox }: { staying: BulkMoves["staying"]; inbox: InboxState }) {
  const links = staying.map(({ opened }, i) => (
    <Fragment key={opened.row.voxtrelId}>
      {i > 0 && ", "}
      <UnstyledButton className="case-link" onClick={() => inbox.open(opened)}>
        #{opened.row.voxtrelId}
      </UnstyledButton>
    </Fragment>
  ));
  return (
    <p>
      {links.length > pageSize ? countedReports(links.length) : links}: {staying[0]?.reason}
    </p>
  );
}

/** What became of the ticked rows: how many are gone, with a way back, and which ones have to be looked at. */
export function BulkResult({ bulk, inbox }: { bulk: BulkMoves; inbox: InboxState }) {
  const { junked, back, staying } = bulk;
  if (junked.length + staying.length === 0) return null;
  const reasons = [...new Set(staying.map(({ reason }) => reason))];
  return (
    <div id="undoJunkMessageWarning" className="bulk-result" role="status">
      <div>
        {junked.length > 0 && (
          <p className="bulk-moved">
            <span>
              <span id="totalJunkMessageCount">{junked.length}</span>{" "}
              {text("inbox_markedAsJunk", "report(s) has been marked as Junk.")}
            </span>{" "}
            <Button variant="subtle" size="compact-md" onClick={bulk.undo}>
              {text("inbox_undo", "Undo")}
            </Button>
          </p>
        )}
        {back && <p>{back}</p>}
        {reasons.map((reason) => (
          <Staying key={reason} staying={staying.filter((one) => one.reason === reason)} inbox={inbox} />
        ))}
      </div>
      <IconButton
        icon={IconX}
        label={text("default_close", "Close")}
        onClick={({ currentTarget }) => {
          // The button goes with its row.
          currentTarget.closest("section")?.focus();
          bulk.forget();
        }}
      />
    </div>
  );
}
