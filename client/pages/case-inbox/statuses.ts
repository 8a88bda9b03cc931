import type { Static } from "@sinclair/typebox";
import type { concernStatus, worklistRow } from "../../../contract/case-inbox";
import type { EventKey } from "../../common/analytics/events";
import { type LabelKey, text } from "../../common/texts/labels";

export type Status = Static<typeof concernStatus>;
export type WorklistRow = Static<typeof worklistRow>;
type Marker = "read" | "unread" | undefined;

/** What a manager can do to one concern, and what its detail shows beside report and conversation. */
interface Abilities {
  /** The box for a question to the reporter. */
  ask?: string;
  /** The fields of a response action. */
  respond?: { action: string; closeChoice: string; comment: string; save?: string };
  /** The recorded responses can be read everywhere; here also edited, or each is a way to reopen the case. */
  responses?: "edit" | "reopen";
  /** Without a question it acts at once. */
  junk?: { question?: [LabelKey, string] };
  restore?: boolean;
}

/** What the detail of a case needs to know of its status. */
export interface CaseTab {
  can: Abilities;
  ids: { panel: string; caseId: string; conversation: string };
}

interface StatusTab extends CaseTab {
  label: [LabelKey, string];
  event: EventKey;
  /** The answer's field with the number of concerns in this status. */
  count: "inboxCount" | "pendingCount" | "closedCount" | "junkCount";
  excerpt: number;
  marker(row: WorklistRow): Marker;
  /** Rows can be ticked and moved together. */
  isSelectable?: boolean;
  /** Opening a concern sends an analytics event. */
  isTracked?: boolean;
  /** Other scripts, guides and tests find the elements by these. */
  ids: CaseTab["ids"] & {
    list: string;
    count: string;
    row: string;
    check?: string;
    loadMore: string;
  };
}

const byReading = ({ readByTeacher }: WorklistRow): Marker => (readByTeacher === "N" ? "unread" : "read");

/** All that differs between the four lists and their details. */
export const statuses: Record<Status, StatusTab> = {
  New: {
    label: ["inbox_newtab", "New"],
    event: "inboxPageNew",
    count: "inboxCount",
    excerpt: 41,
    marker: (row) => (row.noMessage === "Y" ? byReading(row) : undefined),
    isSelectable: true,
    can: {
      ask: "requestdetails",
      respond: {
        action: "actiondropdownMenu",
        closeChoice: "selVoxtrelStatus",
        comment: "txtTeacherReplyText",
      },
      responses: "edit",
      junk: { question: ["confirmationMsgBulkNewtoJunk", "Do you want to make this report JUNK?"] },
    },
    isTracked: true,
    ids: {
      panel: "new",
      list: "divNewMessages",
      count: "lblTotalNewCount",
      row: "STUD",
      check: "chkWorkListId",
      loadMore: "loadMoreRecordsButton",
      caseId: "teacherReplyWorklistId",
      conversation: "teacherDetailsEnquiryDiv",
    },
  },
  Pending: {
    label: ["inbox_pending", "Pending"],
    event: "inboxPagePending",
    count: "pendingCount",
    excerpt: 41,
    marker: byReading,
    can: {
      ask: "pendingrequestdetails",
      respond: {
        action: "pendindactiondropdownMenu",
        closeChoice: "pendingselVoxtrelStatus",
        comment: "pendingtxtTeacherReplyText",
      },
      responses: "edit",
      junk: { question: ["inbox_teacher_markasjunkconfirmation", "Do you want to make this report JUNK?"] },
    },
    ids: {
      panel: "pending",
      list: "pendingContent",
      count: "lblPendingCount",
      row: "STUDPENDING",
      loadMore: "pendingloadMoreRecordsButton",
      caseId: "pendingTeacherReplyWorklistId",
      conversation: "pendingteacherDetailsEnquiryDiv",
    },
  },
  Closed: {
    label: ["inbox_closed", "Closed"],
    event: "inboxPageClosed",
    count: "closedCount",
    excerpt: 42,
    marker: (row) => (row.readByTeacher === "N" ? "read" : undefined),
    can: { responses: "reopen" },
    ids: {
      panel: "closed",
      list: "divClosedMessages",
      count: "lblClosedCount",
      row: "STUDCLOSED",
      loadMore: "closedloadMoreRecordsButton",
      caseId: "closedTeacherReplyWorklistId",
      conversation: "closedteacherDetailsEnquiryDiv",
    },
  },
  Junk: {
    label: ["inbox_junk", "Junk"],
    event: "inboxPageJunk",
    count: "junkCount",
    excerpt: 41,
    marker: () => undefined,
    isSelectable: true,
    can: { restore: true },
    ids: {
      panel: "junk",
      list: "junkContent",
      count: "lblJunkCount",
      row: "STUDJUNK",
      check: "bulkchkWorkListId",
      loadMore: "junkloadMoreRecordsButton",
      caseId: "junkTeacherReplyWorklistId",
      conversation: "junkteacherDetailsEnquiryDiv",
    },
  },
};

export const allStatuses = Object.keys(statuses) as Status[];
export const isStatus = (word: string | null): word is Status =>
  allStatuses.some((status) => status === word);
export const statusName = (status: Status) => text(...statuses[status].label);

export function excerpt(comment: string, status: Status): string {
  const { excerpt: length } = statuses[status];
  if (comment.length <= length) return comment;
  // An emoji takes two places or more, and half of one would show as a blot.
  const whole = comment.slice(0, length).replace(/[\ud800-\udbff\u200d]$/, "");
  return `${whole}...`;
}
