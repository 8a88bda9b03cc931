/*
 * Shows one opened case of the inbox with its head, report and work, and keeps the list informed
 * about it. The row from the list is completed with what useCase loads, and the result goes to
 * both the report and the export. Since a case can change its status while it is open, the loaded
 * status is compared with the tab of the list, and stepping and the total take that into account.
 */
import { IconArrowLeft } from "@tabler/icons-react";
import { useEffect, useRef } from "react";
import { isStakeholder } from "../../../common/signed-in/user";
import { text } from "../../../common/texts/labels";
import { IconButton } from "../../../parts/icon-button";
import { CaseExport } from "../document/case-export";
import { useKind } from "../inbox-kind";
import { shownEntries } from "./case-record";
import { CaseWork } from "./case-work";
import "./case.css";
import { Pager } from "../list/pager";
import { shownCount, totalOf } from "../list/use-worklist";
import type { InboxState, OpenCase } from "../use-inbox";
import { Report } from "./report";
import { useCase } from "./use-case";
import { useSteps } from "./use-steps";

export function CaseView({ inbox, opened }: { inbox: InboxState; opened: OpenCase }) {
  const { tabs, hasTypeAndProject } = useKind();
  const { status, userId } = inbox.list.query;
  const { ids } = tabs[status];
  const id = opened.row.voxtrelId;
  const loaded = useCase(opened.row, status, userId);
  // A copy, so the row in the list stays as it was. A freshly loaded escalation day wins over the
  // listed one. Inboxes without type and project get undefined for both, which leaves their lines
  // out of the exported document.
  const row = {
    ...opened.row,
    escalatedOn: loaded.escalatedOn ?? opened.row.escalatedOn,
    ...(!hasTypeAndProject && { categoryType: undefined, projectName: undefined }),
  };
  // True once the case has moved to another tab while open. If it is at place 5 and the list now
  // counts 4, the pager shows 5 of 5, not 5 of 4.
  const hasLeftList = loaded.status !== status;
  const { at, isStepping, onPrevious, onNext } = useSteps(inbox, opened, hasLeftList);
  // One that has left the list still has its place in it until the next step.
  const total = at > totalOf(inbox.list) ? at : shownCount(inbox.list, status);
  // Taken out of inbox so that the effect depends on this function and not on the whole object.
  const { markRead } = inbox;
  // Waits for a loaded version, so a case that failed to load is not marked as read. A new version
  // marks it again.
  useEffect(() => {
    if (loaded.version) markRead(id);
  }, [markRead, id, loaded.version]);
  const title = useRef<HTMLHeadingElement>(null);
  useEffect(() => title.current?.focus(), []);
  const heading =
    hasTypeAndProject && isStakeholder()
      ? text("inbox_feedbackReport", "Report Feedback")
      : text("inbox_newincidentreport", "Incident Report");

  // The export gets the loaded status, so a document names the state the case is in now, while the
  // panel ids stay those of the tab it was opened from.
  return (
    <article id={ids.panel} className="case" aria-busy={isStepping}>
      <header className="case-head">
        <span id="teacherReply-1-Id">
          <IconButton
            id="lblBackButton"
            icon={IconArrowLeft}
            label={text("default_back", "back")}
            onClick={inbox.closeCase}
          />
        </span>
        <h2 ref={title} tabIndex={-1}>
          <span id="lblNewIncidentReportDetailed">{heading}</span> (#<span id={ids.caseId}>{id}</span>)
        </h2>
        <CaseExport
          isReady={Boolean(loaded.original && loaded.responses)}
          data={{
            tab: loaded.status,
            heading,
            concern: row,
            conversation: shownEntries(loaded.original),
            responses: loaded.responses ?? [],
          }}
        />
        <Pager id="DetailedPaginationDiv" unit="Record" onPrevious={onPrevious} onNext={onNext}>
          <span id="startPageTR">{at}</span>{" "}
          <span id="lblNumberOfWord1">{text("inbox_paginationof", "of")}</span>{" "}
          <span id="endPageTR">{total}</span>
        </Pager>
      </header>
      <Report row={row} {...loaded} />
      <CaseWork key={id} id={id} inbox={inbox} loaded={loaded} />
    </article>
  );
}
