import type { caseInbox } from "../../contract/case-inbox";
import type { WantedCategoryType } from "../../contract/dashboards";
import type { RequestOf } from "../../contract/endpoint";
import { concernFor } from "../concerns/shared";
import type { Config } from "../core/config";
import { shownMoment } from "../core/dates";
import { parseIds } from "../core/records";
import { Refusal } from "../core/refusal";
import { decodedText, flag } from "../core/text";
import { attachmentAddress } from "../files/attachments";
import type { Call, Handlers } from "../requests/endpoints";
import { ALL } from "../requests/scope";
import { ask, deleteResponse, editResponse, junk, respond, takeBack } from "./acts";
import { searchOf } from "./asked";
import * as queries from "./queries";
import { find } from "./search";
import * as worklist from "./worklist";

type WorkList = (typeof caseInbox)["restVoxtrelWorkListWsUrl"];

type Asked = Call<{ projectId: number; userId: number; categoryType?: WantedCategoryType }>;

const askedInbox = ({ db, caller, body }: Asked) =>
  worklist.inboxOf(db, caller, body.userId, body.projectId, body.categoryType);

/** "3,0,12": one number for each concern. */
const parseShown = (joined?: string) => joined?.split(",").map(Number);

function asRow(config: Config, languageId: number) {
  return (row: worklist.Row) => {
    const place = { languageId, timeZone: row.timeZone };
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
      readByTeacher: flag(row.readByResponder),
      noMessage: flag(row.hasConversation),
      messageStatus: flag(row.inReporterInbox),
      wlStatus: row.status,
      escalatedOn: row.escalatedAt ? shownMoment(row.escalatedAt, "date", place) : "",
      entriesByOthers: row.entriesByOthers,
    };
  };
}

const countFields = (counts: worklist.Counts) => ({
  inboxCount: counts.New,
  pendingCount: counts.Pending,
  closedCount: counts.Closed,
  junkCount: counts.Junk,
});

const readerOf = ({ caller, body }: Call<{ languageId: number }>) => ({
  userId: caller.userId,
  languageId: body.languageId,
});

const rangeOf = (body: { fromPageNumber: number; toPageNumber: number }) => ({
  from: body.fromPageNumber,
  to: body.toPageNumber,
});

async function loadResponses({ db, caller, body }: Call<RequestOf<WorkList["loadTeacherResponses"]>>) {
  const { id } = await concernFor(db, caller, body.workListId, "responder");
  const rows = await queries.responsesOf(db, id, body.languageId, rangeOf(body));
  const students = rows.map(({ response, timeZone, ...row }) => {
    const shown = (moment: Date) => shownMoment(moment, "both", { languageId: body.languageId, timeZone });
    return {
      voxtrelId: id,
      voxtrelHirachyId: response.id,
      replyType: row.actionText,
      replyKey: row.actionName,
      replyComment: response.comment,
      replyOn: shown(response.createdAt),
      teacherFullName: row.byName,
      replyUpdateOn: response.updatedAt ? shown(response.updatedAt) : "",
      replyUpdateBy: row.updatedByName ?? "",
      id: Number(response.closedConcern),
    };
  });
  return { students };
}

/** The status "Junk" decides first; otherwise the action does. */
async function saveReply(call: Call<RequestOf<WorkList["saveTeacherReplyOnVoxtrel"]>>) {
  const { status, replyAction } = call.body;
  const ids = parseIds(call.body.workListId);
  const comment = decodedText(call.body.replyComment);
  const shown = parseShown(call.body.shownEntries);
  if (status === "Junk") return junk(call, ids, comment, shown);
  const [concernId = 0] = ids;
  if (ids.length > 1) throw new Refusal(400, "Please answer one concern at a time.");
  if (replyAction === "TeacherRequest") return ask(call, concernId, comment);
  if (status === "New") throw new Refusal(400, "A response makes a concern Pending or Closed.");
  return respond(call, concernId, { action: replyAction, comment, status, shown });
}

export const caseInboxHandlers: Handlers<typeof caseInbox> = {
  restVoxtrelWorkListWsUrl: {
    loadTeacherWorkList: async (call) => {
      const { db, body, service } = call;
      const inbox = await askedInbox(call);
      const { rows, counts } = await worklist.page(db, inbox, body.status, rangeOf(body), readerOf(call));
      return { students: rows.map(asRow(service.config, body.languageId)), ...countFields(counts) };
    },
    getWorklistSearch: async (call) => {
      const { db, caller, body, service } = call;
      // Whoever was sent a concern's number finds it, whatever the page is narrowed to.
      const inbox = body.voxtrelId ? await worklist.wholeInbox(db, caller) : await askedInbox(call);
      const { ids, ...counts } = await find(db, inbox, searchOf(body), {
        clientId: caller.clientId,
        languageId: body.languageId,
        status: body.voxtrelStatus,
        range: rangeOf(body),
      });
      const rows = await worklist.rowsOf(db, ids, readerOf(call));
      return { searchedComments: rows.map(asRow(service.config, body.languageId)), ...countFields(counts) };
    },
    saveTeacherReplyOnVoxtrel: async (call) => {
      await saveReply(call);
      return {};
    },
    updateVoxtrelStatus: async (call) => {
      await takeBack(call, parseIds(call.body.workListId), call.body.status);
      return {};
    },
    getMessageDeleteStatus: async ({ db, caller, body }) => {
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
        (await worklist.inboxOf(db, caller, caller.userId, projectId)).projects;
      const projects = { chosen: await ownProjects(body.projectId), own: await ownProjects(ALL) };
      return { reportToList: await queries.reportToList(db, caller.userId, projects) };
    },
    loadTeacherResponses: loadResponses,
    updateTeacherResponse: async (call) => {
      const { voxtrelHirarchyId, replyAction, replyComment, status, shownEntries } = call.body;
      const comment = decodedText(replyComment);
      const shown = parseShown(shownEntries);
      await editResponse(call, voxtrelHirarchyId, { action: replyAction, comment, status, shown });
      return {};
    },
    deleteTeacherResponse: async (call) => {
      await deleteResponse(call, call.body.voxtrelHirarchyId);
      return {};
    },
  },
  restAdminWsUrl: {
    loadUserProjects: async ({ db, caller }) => ({
      projects: await worklist.projectsWithCounts(db, await worklist.inboxOf(db, caller, caller.userId, ALL)),
    }),
  },
  restVoxtrelWsUrl: {
    loadSearchCategoriesList: async ({ db, caller, body }) => ({
      categoryList: await queries.searchCategories(db, caller.clientId, body.languageId),
    }),
    loadSearchIncidentLocationList: async ({ db, caller, body }) => ({
      incidentLocations: await queries.searchLocations(db, caller.clientId, body.languageId),
    }),
  },
};
