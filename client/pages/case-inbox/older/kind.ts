/*
 * Describes how the older pages differ as plain data and small functions: what can be done in each
 * status, which element ids and labels are used, and how a reply is filled in. `olderPages` gives
 * each status an address and a title, and `olderInbox` builds its addresses from it.
 */
import { currentUser } from "../../../common/signed-in/user";
import type { InboxKind } from "../inbox-kind";
import type { CaseTab, Status } from "../statuses";
import { ResponseTable } from "./response-table";

export const olderPages: Record<Status, { page: string; title: string }> = {
  New: { page: "worklist", title: "Worklist" },
  Pending: { page: "inbox-pending", title: "Inbox Pending" },
  Closed: { page: "inbox-closed", title: "Inbox Closed" },
  Junk: { page: "inbox-junk", title: "Inbox Junk" },
};

/** All four pages use the same element ids. */
const tab = (can: CaseTab["can"]): CaseTab => ({
  can,
  ids: {
    panel: "teacherReplyDivId",
    caseId: "teacherReplyWorklistId",
    conversation: "teacherDetailsEnquiryDiv",
  },
});

/**
 * Shared by New and Pending. Pending spreads `respond` once more to add `save`, because a bare
 * `respond` there would replace these three ids.
 */
const writing = {
  ask: "requestdetails",
  respond: {
    action: "selTeacherActionValue",
    closeChoice: "selVoxtrelStatus",
    comment: "txtTeacherReplyText",
  },
};

export const olderInbox: InboxKind = {
  tabs: {
    New: tab({
      ...writing,
      responses: "edit",
      junk: { question: ["inbox_teacher_markasjunkconfirmation", "Do you want to make this report JUNK"] },
    }),
    Pending: tab({
      ...writing,
      respond: { ...writing.respond, save: "teacherReplyInsertUpdateId" },
      responses: "edit",
      junk: {},
    }),
    Closed: tab({ responses: "reopen" }),
    Junk: tab({ restore: true }),
  },
  translates: false,
  hasTypeAndProject: false,
  pagesSearch: false,
  // Encoded, so that the word cannot end its own parameter: "a&b" for Closed gives
  // `inbox-closed?word=a%26b`.
  addressOf: (status, word) => `${olderPages[status].page}?word=${encodeURIComponent(word)}`,
  remembersSearchLists: true,
  remembersReportTo: true,
  returnsToListPage: false,
  confirmsAll: false,
  leavesClosedCase: false,
  // The action is the same for one concern and for many, and is also one of the two names that
  // `closes` accepts. Only the comment differs.
  junkReply: (isBulk) => ({ action: "closeConversation3", comment: isBulk ? "JUNK" : "" }),
  // In New the reply goes out under the user whose inbox is shown, elsewhere under the signed-in
  // one. If user 7 looks at the inbox of user 9, New gives "9" and Pending "7". The type code is
  // that of user 7 both times.
  writerFor(status, shownUserId) {
    const { userId, userTypeCode } = currentUser();
    return { userId: status === "New" ? shownUserId : String(userId), userTypeCode };
  },
  closes: ({ name }) => name === "closeConversation2" || name === "closeConversation3",
  Responses: ResponseTable,
  reporterFieldId: "txtReporterName",
  reopenDialog: { id: "account-modal", textId: "lblMsgSend" },
  labels: {
    reportTo: ["default_teacher", "Teacher"],
    fromDate: ["inbox_date", "From Date"],
    toDate: ["inbox_to", "To Date"],
  },
  timeWord: () => "at",
  searchWordMissing: () => "Please, enter search value",
};
