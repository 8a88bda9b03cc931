/*
 * Shows one opened case: a head with title, export and pager, then the report, then the work on
 * it. The row comes from the list, while conversation and responses are loaded for the tab and
 * user that the list was asked for. That one loaded result feeds the export, the report and the
 * work, so all three show the same state of the case.
 */
import { ActionIcon } from "@mantine/core";
import { IconArrowLeft } from "@tabler/icons-react";
import { useEffect, useRef } from "react";
import { text } from "../../common/labels";
import { currentUser, isStakeholder } from "../../common/user";
import { CaseExport } from "./case-export";
import { CaseWork } from "./case-work";
import "./case.css";
import type { Action } from "./choices";
import type { Tell } from "./moves";
import { Pager } from "./pager";
import type { Reopen } from "./reopen";
import { Report } from "./report";
import { statuses } from "./statuses";
import { useCase } from "./use-case";
import type { InboxState, OpenCase } from "./use-inbox";
import { useSteps } from "./use-steps";
import { totalOf } from "./use-worklist";

interface Props {
  inbox: InboxState;
  opened: OpenCase;
  actions: Action[];
  reopen: Reopen;
  tell: Tell;
}

export function CaseView({ inbox, opened, actions, reopen, tell }: Props) {
  const { row } = opened;
  const { status, userId } = inbox.list.question;
  const { ids } = statuses[status];
  const id = row.voxtrelId;
  const loaded = useCase(id, status, userId);
  const { at, isStepping, onPrevious, onNext } = useSteps(inbox, opened);
  const title = useRef<HTMLHeadingElement>(null);
  // Runs once, when the view opens, and moves the focus to the heading so that keyboard and screen
  // reader start there. The tabIndex of -1 is what lets a script focus it without making it a tab
  // stop.
  useEffect(() => title.current?.focus(), []);
  const heading = isStakeholder()
    ? text("inbox_feedbackReport", "Report Feedback")
    : text("inbox_newincidentreport", "Incident Report");

  // The export waits for both conversation and responses, and the empty lists only fill in until
  // then. A case without responses is ready all the same, since an empty array is truthy. CaseWork
  // has the id as its key: a step to another case builds it anew, so its local state does not
  // carry over to the next case.
  return (
    <article id={ids.panel} className="case" aria-busy={isStepping}>
      <header className="case-head">
        <ActionIcon
          id="teacherReply-1-Id"
          variant="subtle"
          size={40}
          title={text("default_back", "back")}
          aria-label={text("default_back", "back")}
          onClick={inbox.closeCase}
        >
          <IconArrowLeft size={22} />
        </ActionIcon>
        <h2 ref={title} tabIndex={-1}>
          {heading} (#<span id={ids.caseId}>{id}</span>)
        </h2>
        <CaseExport
          isReady={Boolean(loaded.original && loaded.responses)}
          data={{
            tab: status,
            heading,
            concern: row,
            exporter: currentUser().userName,
            conversation: loaded.original ?? [],
            responses: loaded.responses ?? [],
          }}
        />
        <Pager id="DetailedPaginationDiv" onPrevious={onPrevious} onNext={onNext}>
          <span id="startPageTR">{at}</span> {text("inbox_paginationof", "of")}{" "}
          <span id="endPageTR">{totalOf(inbox.list)}</span>
        </Pager>
      </header>
      <Report row={row} {...loaded} />
      <CaseWork
        key={id}
        id={id}
        status={status}
        userId={userId}
        actions={actions}
        loaded={loaded}
        reopen={reopen}
        tell={tell}
      />
    </article>
  );
}
