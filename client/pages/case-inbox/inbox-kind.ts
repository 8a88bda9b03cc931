import { createContext, useContext } from "react";
import { currentUser } from "../../common/signed-in/user";
import { type LabelKey, text } from "../../common/texts/labels";
import type { Action } from "./case/case-requests";
import { ResponseList } from "./case/response-list";
import type { Writer } from "./moves";
import { type CaseTab, type Status, statuses } from "./statuses";

/** What differs between the case inbox and the older inbox, which has one page a status. */
export interface InboxKind {
  tabs: Record<Status, CaseTab>;
  /** Conversations and typed texts can be translated. */
  translates: boolean;
  /** Rows have a category type and a project, and stakeholders see positive concerns only. */
  hasTypeAndProject: boolean;
  /** A search comes in pages and counts its matches in all four statuses. */
  pagesSearch: boolean;
  /** Where each status has a page of its own: the address that searches there. */
  addressOf?(status: Status, word: string): string;
  /** The advanced search opens with the category and location of the last one. */
  remembersSearchLists: boolean;
  /** The next page shows the inbox of the same team member. */
  remembersReportTo: boolean;
  /** Coming back from a case shows the list page that holds it, not the first. */
  returnsToListPage: boolean;
  /** Bulk moves, undo and deleting a response are confirmed first. */
  confirmsAll: boolean;
  /** An edit of a response that closes the case leads back to the list. */
  leavesClosedCase: boolean;
  junkReply(isBulk: boolean): { action: string; comment: string };
  /** Who a question or response is sent as, given whose inbox is shown. */
  writerFor(status: Status, shownUserId: string): Writer | undefined;
  closes(action: Action): boolean;
  Responses: typeof ResponseList;
  reporterFieldId: string;
  reopenDialog: { id: string; textId?: string };
  labels: Record<"reportTo" | "fromDate" | "toDate", [LabelKey, string]>;
  timeWord(): string;
  searchWordMissing(): string;
}

const caseInbox: InboxKind = {
  tabs: statuses,
  translates: true,
  hasTypeAndProject: true,
  pagesSearch: true,
  remembersSearchLists: false,
  remembersReportTo: false,
  returnsToListPage: true,
  confirmsAll: true,
  leavesClosedCase: true,
  junkReply: () => ({
    action: "fwdHeadmaster",
    comment: text("junkDefaultComment", "This is junk message."),
  }),
  writerFor: (status, userId) =>
    status === "New" ? { userId, userTypeCode: currentUser().userTypeCode } : undefined,
  closes: ({ isClosed }) => isClosed === "Y",
  Responses: ResponseList,
  reporterFieldId: "searchReporterName",
  reopenDialog: { id: "Confirm_msgEdit" },
  labels: {
    reportTo: ["default_student", "Responsible"],
    fromDate: ["inbox_from_date", "From Date"],
    toDate: ["inbox_to_date", "To Date"],
  },
  timeWord: () => text("timeLableat", "at"),
  searchWordMissing: () => text("default_searchvalue", "Please enter search value"),
};

export const InboxKindContext = createContext(caseInbox);
export const useKind = () => useContext(InboxKindContext);
