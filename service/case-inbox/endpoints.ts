/*
 * Answers the requests that pages make of the case inbox. Reading requests first settle whose
 * inbox is meant, then fetch rows and counts for a range of positions and rename them into the
 * fields of the contract; the list and the search share that last step, so their rows look alike.
 * Changing requests parse ids, comment and shown versions out of the body and leave the decision
 * to the imported actions. The caller comes from the call and not from the body, whose user and
 * project only narrow what the caller may see.
 */
import type { caseInbox } from "../../contract/case-inbox";
import type { WantedCategoryType } from "../../contract/dashboards";
import type { RequestOf } from "../../contract/endpoint";
import { concernFor } from "../concerns/shared";
import type { Config } from "../core/config";
import type { Db } from "../core/database";
import { shownMoment } from "../core/dates";
import { parseIds } from "../core/records";
import { Refusal } from "../core/refusal";
import { decodedText, flag, withColumns } from "../core/text";
import { attachmentAddress } from "../files/attachments";
import type { Call, Handlers } from "../requests/endpoints";
import { ALL } from "../requests/scope";
import { ask, deleteResponse, editResponse, respond } from "./acts";
import { inboxOf, wholeInbox } from "./inboxes";
import { junk, takeBack } from "./moves";
import { type Beside, placeOf, rangeBeside } from "./neighbours";
import * as queries from "./queries";
import { loadResponses } from "./responses";
import { find } from "./search";
import { searchOf } from "./search-request";
import * as worklist from "./worklist";

type WorkList = (typeof caseInbox)["restVoxtrelWorkListWsUrl"];

type Asked = Call<{ projectId: number; userId: number; categoryType?: WantedCategoryType }>;

/**
 * The user id of the body is just a wish: inboxOf narrows another person's inbox to what the
 * caller sees as well.
 */
const askedInbox = ({ db, caller, body }: Asked) =>
  inboxOf(db, caller, body.userId, body.projectId, body.categoryType);

/** "3,0,12": one number for each concern. */
const parseShown = (joined?: string) => joined?.split(",").map(Number);

/**
 * Cases that somebody works on are read by one for all: a manager has not read each of her team's. An escalated one is
 * meant for her.
 */
const isReadByOne = ({ status, escalatedAt }: worklist.Row) =>
  status === "Closed" || (status === "Pending" && !escalatedAt);

/**
 * Takes what is the same for a whole page and returns the function for a single row, ready for
 * map.
 */
function asRow(config: Config, languageId: number) {
  return (row: worklist.Row) => {
    // The time zone is the row's own, so one instant can show as different days in two rows of a
    // page.
    const place = { languageId, timeZone: row.timeZone };
    // A Pending case counts as read by readByResponder until it is escalated; from then on, as
    // with a New one, hasUnread decides. A row without a stored name gets no attachment address.
    return {
      voxtrelId: row.id,
      studentFullName: row.reporterName,
      categoryType: row.categoryType,
      categoryName: row.categoryName,
      incidentLocationName: row.locationName,
      studentComment: row.text,
      voxtrelOn: shownMoment(row.reporterActedAt, "date", place),
      actualCreatedDate: shownMoment(row.createdAt, "both", place),
      projectName: row.projectName,
      incidentImageName: row.storedName && attachmentAddress(config, row.storedName),
      readByTeacher: flag(isReadByOne(row) ? row.readByResponder : !row.hasUnread),
      noMessage: flag(row.hasConversation || row.hasUnread),
      messageStatus: flag(row.inReporterInbox),
      wlStatus: row.status,
      escalatedOn: row.escalatedAt ? shownMoment(row.escalatedAt, "date", place) : "",
      place: placeOf(row),
    };
  };
}

const countFields = (counts: worklist.Counts) => ({
  inboxCount: counts.New,
  pendingCount: counts.Pending,
  closedCount: counts.Closed,
  junkCount: counts.Junk,
});

/** One state of the lists for several queries, where positions are counted from a concern. */
const consistently = <T>(db: Db, { place }: Beside, read: (db: Db) => Promise<T>) =>
  place ? db.transaction(read, { isolationLevel: "repeatable read", accessMode: "read only" }) : read(db);

/**
 * Despite their names these are positions of rows, both ends included: 1 and 10 ask for the first
 * ten rows, 4 and 4 for the fourth alone.
 */
const rangeOf = (body: { fromPageNumber: number; toPageNumber: number }) => ({
  from: body.fromPageNumber,
  to: body.toPageNumber,
});

/** The status "Junk" decides first; otherwise the action does. */
async function saveReply(call: Call<RequestOf<WorkList["saveTeacherReplyOnVoxtrel"]>>) {
  const { status, replyAction } = call.body;
  const ids = parseIds(call.body.workListId);
  const comment = withColumns(decodedText(call.body.replyComment));
  // The numbers must come in the order of the ids, because decide pairs the two by position. An id
  // without a number counts as shown at version 0, so a concern at any higher version is refused.
  const shown = parseShown(call.body.shownVersions);
  const [concernId = 0] = ids;
  // Several concerns can only be junked together: ids 3 and 5 with the status Closed end here with
  // a 400.
  if (ids.length > 1 && status !== "Junk") throw new Refusal(400, "Please answer one concern at a time.");
  // A question comes with the status that its page shows, which may be Junk by now.
  if (replyAction === "TeacherRequest") return ask(call, concernId, comment, shown);
  if (status === "Junk") return junk(call, ids, comment, shown);
  if (status === "New") throw new Refusal(400, "A response makes a concern Pending or Closed.");
  // What gets here is an answer to one concern whose status is neither Junk nor New.
  return respond(call, concernId, { action: replyAction, comment, status, shown });
}

export const caseInboxHandlers: Handlers<typeof caseInbox> = {
  restVoxtrelWorkListWsUrl: {
    loadTeacherWorkList: async (call) => {
      const { body, service } = call;
      const { status, languageId } = body;
      // Read marks go by the caller, also when the page shows somebody else's inbox.
      const reading = { languageId, accountId: call.caller.userId };
      const inbox = await askedInbox(call);
      // The range and the page are read in one go, because a concern that moved between the two
      // would shift the positions.
      const { rows, counts, from } = await consistently(call.db, body, async (db) => {
        const range = await rangeBeside(db, inbox, [status], rangeOf(body), body);
        return { ...(await worklist.page(db, inbox, status, range, reading)), from: range.from };
      });
      // The first position goes back to the page, since a range counted from a concern may begin
      // elsewhere than the page asked.
      return {
        students: rows.map(asRow(service.config, languageId)),
        ...countFields(counts),
        firstPosition: from,
      };
    },
    getWorklistSearch: async (call) => {
      const { caller, body, service } = call;
      const { languageId } = body;
      const reading = { languageId, accountId: caller.userId };
      // Whoever was sent a concern's number finds it, whatever the page is narrowed to.
      const inbox = body.voxtrelId ? await wholeInbox(call.db, caller) : await askedInbox(call);
      // Once rows and firstPosition are taken out, the rest is the counts by status that
      // countFields expects.
      const { rows, firstPosition, ...counts } = await consistently(call.db, body, async (db) => {
        // The status narrows the rows but not the counts: a search for Pending can bring no rows
        // and still a closedCount of 2.
        const { ids, ...found } = await find(db, inbox, searchOf(body), {
          clientId: caller.clientId,
          languageId,
          status: body.voxtrelStatus,
          range: rangeOf(body),
          beside: body,
        });
        return { ...found, rows: await worklist.rowsOf(db, ids, reading) };
      });
      return {
        searchedComments: rows.map(asRow(service.config, languageId)),
        ...countFields(counts),
        firstPosition,
      };
    },
    saveTeacherReplyOnVoxtrel: saveReply,
    updateVoxtrelStatus: async (call) => {
      const { workListId, status, shownVersions } = call.body;
      return takeBack(call, parseIds(workListId), status, parseShown(shownVersions));
    },
    getMessageDeleteStatus: async ({ db, caller, body }) => {
      // The lookup is the access check too: a concern out of the caller's reach is refused before
      // its state is told.
      const { inReporterInbox } = await concernFor(db, caller, body.workListId, "responder");
      return { responseCode: inReporterInbox ? 100 : 204, messageStatus: flag(inReporterInbox) };
    },
    loadTeacherResponseActions: async ({ db, caller, body }) => {
      const actions = await queries.responseActions(db, caller.clientId, body.languageId);
      return {
        teacherResponseActions: actions.map(({ closes, ...names }) => ({ ...names, isClosed: flag(closes) })),
      };
    },
    loadReportoUserList: async ({ db, caller, body }) => {
      const ownProjects = async (projectId: number) =>
        (await inboxOf(db, caller, caller.userId, projectId)).projects;
      // The first list is empty when the page's project is none of the caller's own; the second
      // does not depend on the page.
      const projects = { chosen: await ownProjects(body.projectId), own: await ownProjects(ALL) };
      return { reportToList: await queries.reportToList(db, caller.userId, projects) };
    },
    loadTeacherResponses: loadResponses,
    updateTeacherResponse: async (call) => {
      const { voxtrelHirarchyId, replyAction, replyComment, status, shownVersions } = call.body;
      // A comment that was not sent stays undefined, which keeps it apart from one sent empty.
      const comment = replyComment === undefined ? undefined : withColumns(decodedText(replyComment));
      const shown = parseShown(shownVersions);
      return editResponse(call, voxtrelHirarchyId, { action: replyAction, comment, status, shown });
    },
    deleteTeacherResponse: async (call) => {
      const { voxtrelHirarchyId, shownVersions } = call.body;
      return deleteResponse(call, voxtrelHirarchyId, parseShown(shownVersions));
    },
  },
  restAdminWsUrl: {
    loadUserProjects: async ({ db, caller }) => ({
      projects: await worklist.projectsWithCounts(db, await inboxOf(db, caller, caller.userId, ALL)),
    }),
  },
  restVoxtrelWsUrl: {
    // Both lookups go by the caller's organisation, whatever client the body names.
    loadSearchCategoriesList: async ({ db, caller, body }) => ({
      categoryList: await queries.searchCategories(db, caller.clientId, body.languageId),
    }),
    loadSearchIncidentLocationList: async ({ db, caller, body }) => ({
      incidentLocations: await queries.searchLocations(db, caller.clientId, body.languageId),
    }),
  },
};
