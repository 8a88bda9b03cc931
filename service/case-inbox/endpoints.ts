import { and, eq, ilike, inArray, or, type SQL } from "drizzle-orm";
import type { caseInbox } from "../../contract/case-inbox";
import type { RequestOf } from "../../contract/endpoint";
import { type Caller, isResponder } from "../core/caller";
import { concernFor, responderProjects } from "../core/concern-access";
import type { Config } from "../core/config";
import type { Db } from "../core/database";
import { shownMoment } from "../core/dates";
import type { Handlers } from "../core/endpoints";
import { attachmentAddress } from "../core/files";
import { notAllowed, notFound, Refusal } from "../core/refusal";
import { concern, concernEntry, concernResponse } from "../tables/concerns";
import { category } from "../tables/lookups";
import { account } from "../tables/people";
import { moveConcerns, touch } from "./moves";
import * as queries from "./queries";

const flag = (yes: boolean) => (yes ? "Y" : "N");

const decoded = (text: string) => {
  try {
    return decodeURIComponent(text);
  } catch {
    return text;
  }
};

async function inboxProjects(db: Db, caller: Caller, userId: number, projectId: number) {
  if (!isResponder(caller)) throw notAllowed();
  const own = await responderProjects(db, caller);
  let open = own;
  if (userId !== caller.userId && userId !== -1) {
    const reporting = await queries.reportingResponders(db, caller.userId, own);
    if (!reporting.some((user) => user.reportToId === userId)) throw notAllowed();
    open = await queries.projectsOfInbox(db, userId);
  }
  return projectId === -1 ? open : open.filter((id) => id === projectId);
}

function asRow(config: Config, languageId: number) {
  return (row: queries.WorklistRow) => {
    const place = { languageId, timeZone: row.timeZone };
    return {
      voxtrelId: row.concern.id,
      studentFullName: row.reporterName,
      categoryType: row.categoryType,
      categoryName: row.categoryName,
      incidentLocationName: row.locationName,
      studentComment: row.concern.text,
      voxtrelOn: shownMoment(row.concern.createdAt, "date", place),
      actualCreatedDate: shownMoment(row.concern.createdAt, "both", place),
      projectName: row.projectName,
      incidentImageName: row.storedName && attachmentAddress(config, row.storedName),
      readByTeacher: flag(row.concern.readByResponder),
      noMessage: flag(row.hasConversation),
      messageStatus: flag(row.concern.inReporterInbox),
    } as const;
  };
}

async function counted(db: Db, which: SQL | undefined) {
  const counts = await queries.statusCounts(db, which);
  return {
    inboxCount: counts.New,
    pendingCount: counts.Pending,
    closedCount: counts.Closed,
    junkCount: counts.Junk,
  };
}

const typeIs = (type: "-1" | "Positive" | "Negative" = "-1") =>
  type === "-1" ? undefined : eq(category.type, type);

type SearchRequest = RequestOf<(typeof caseInbox)["restVoxtrelWorkListWsUrl"]["getWorklistSearch"]>;

const containing = (text: string) => `%${text.trim().replace(/[\\%_]/g, "\\$&")}%`;

function searched(body: SearchRequest): SQL | undefined {
  const term = body.simpleSearchTerm?.trim() ?? "-1";
  const words = decoded(body.voxtrelComment ?? "-1").trim();
  const name = decoded(body.reporterName ?? "-1").trim();
  const named = (text: string) =>
    and(eq(concern.anonymous, false), ilike(account.userName, containing(text)));
  return and(
    term === "-1" ? undefined : or(ilike(concern.text, containing(term)), named(term)),
    words === "-1" ? undefined : ilike(concern.text, containing(words)),
    name === "-1" ? undefined : named(name),
    (body.categoryId ?? -1) > 0 ? eq(concern.categoryId, body.categoryId ?? 0) : undefined,
    (body.incidentLocationId ?? -1) > 0 ? eq(concern.locationId, body.incidentLocationId ?? 0) : undefined,
  );
}

const chosenIds = (text: string) => {
  const ids = text.split(",").map(Number);
  if (ids.some((id) => !Number.isInteger(id) || id < 1)) throw notFound();
  return ids;
};

export const caseInboxHandlers: Handlers<typeof caseInbox> = {
  restVoxtrelWorkListWsUrl: {
    loadTeacherWorkList: async ({ db, caller, body, service }) => {
      const projects = await inboxProjects(db, caller, body.userId, body.projectId);
      const open = and(inArray(concern.projectId, projects), typeIs(body.categoryType));
      const which = and(open, eq(concern.status, body.status));
      const range = { from: body.fromPageNumber, to: body.toPageNumber };
      const rows = await queries.worklist(db, which, range, body.languageId);
      return {
        students: rows.map(asRow(service.config, body.languageId)),
        ...(await counted(db, open)),
      };
    },
    getWorklistSearch: async ({ db, caller, body, service }) => {
      const projects = await inboxProjects(db, caller, body.userId, body.projectId);
      const open = and(inArray(concern.projectId, projects), typeIs(body.categoryType), searched(body));
      const which = and(open, body.voxtrelStatus ? eq(concern.status, body.voxtrelStatus) : undefined);
      const range = { from: body.fromPageNumber, to: body.toPageNumber };
      const rows = await queries.worklist(db, which, range, body.languageId);
      return {
        searchedComments: rows.map(asRow(service.config, body.languageId)),
        ...(await counted(db, open)),
      };
    },
    saveTeacherReplyOnVoxtrel: async ({ db, caller, body }) => {
      const ids = chosenIds(body.workListId);
      const comment = decoded(body.replyComment);
      await db.transaction(async (tx) => {
        for (const id of ids) await concernFor(tx, caller, id, "responder");
        if (body.status === "Junk")
          return moveConcerns(tx, ids, { to: "Junk", reason: "junk", comment, byId: caller.userId });
        const [concernId = 0] = ids;
        if (body.replyAction === "TeacherRequest") {
          await tx
            .insert(concernEntry)
            .values({ concernId, side: "responder", authorId: caller.userId, text: comment.trim() });
          const change = { reporterMayAnswer: true, readByReporter: false, lastEntryAt: new Date() };
          return touch(tx, concernId, change);
        }
        const action = await queries.actionByName(tx, caller.clientId, body.replyAction);
        if (!action) throw new Refusal(204, "Please select action type");
        const closedConcern = body.status === "Closed";
        await moveConcerns(tx, ids, { to: body.status, reason: action.name, byId: caller.userId });
        await tx
          .insert(concernResponse)
          .values({ concernId, actionId: action.id, comment, byId: caller.userId, closedConcern });
      });
      return {};
    },
    updateVoxtrelStatus: async ({ db, caller, body }) => {
      const ids = chosenIds(body.workListId);
      await db.transaction(async (tx) => {
        for (const id of ids) await concernFor(tx, caller, id, "responder");
        await moveConcerns(tx, ids, { to: body.status, reason: "back", byId: caller.userId });
      });
      return {};
    },
    getMessageDeleteStatus: async ({ db, caller, body }) => {
      const { inReporterInbox } = await concernFor(db, caller, body.workListId, "responder");
      return { responseCode: inReporterInbox ? 100 : 204, messageStatus: flag(inReporterInbox) };
    },
    loadTeacherResponseActions: async ({ db, caller, body }) => {
      if (!isResponder(caller)) throw notAllowed();
      const actions = await queries.responseActions(db, caller.clientId, body.languageId);
      return {
        teacherResponseActions: actions.map(({ closes, ...action }) => ({
          ...action,
          isClosed: flag(closes),
        })),
      };
    },
    loadReportoUserList: async ({ db, caller, body }) => {
      const projects = await inboxProjects(db, caller, caller.userId, body.projectId);
      return { reportToList: await queries.reportingResponders(db, caller.userId, projects) };
    },
    loadTeacherResponses: async ({ db, caller, body }) => {
      const { id, projectId } = await concernFor(db, caller, body.workListId, "responder");
      const timeZone = (await queries.projectById(db, projectId))?.timeZone ?? "UTC";
      const place = { languageId: body.languageId, timeZone };
      const range = { from: body.fromPageNumber, to: body.toPageNumber };
      const rows = await queries.responsesOf(db, id, body.languageId, range);
      return {
        students: rows.map(({ response, ...row }) => ({
          voxtrelId: id,
          voxtrelHirachyId: response.id,
          replyType: row.actionText,
          replyKey: row.actionName,
          replyComment: response.comment,
          replyOn: shownMoment(response.createdAt, "both", place),
          teacherFullName: row.byName,
          replyUpdateOn: response.updatedAt ? shownMoment(response.updatedAt, "both", place) : "",
          replyUpdateBy: row.updatedByName ?? "",
          id: response.closedConcern ? 1 : 0,
        })),
      };
    },
    updateTeacherResponse: async ({ db, caller, body }) => {
      await db.transaction(async (tx) => {
        const [response] = await tx
          .select()
          .from(concernResponse)
          .where(eq(concernResponse.id, body.voxtrelHirarchyId));
        if (!response) throw notFound();
        await concernFor(tx, caller, response.concernId, "responder");
        const action = await queries.actionByName(tx, caller.clientId, body.replyAction);
        if (!action) throw new Refusal(204, "Please select action type");
        const move = { to: body.status, reason: action.name, byId: caller.userId };
        await moveConcerns(tx, [response.concernId], move);
        await tx
          .update(concernResponse)
          .set({
            actionId: action.id,
            comment: decoded(body.replyComment),
            updatedById: caller.userId,
            updatedAt: new Date(),
            closedConcern: body.status === "Closed",
          })
          .where(eq(concernResponse.id, response.id));
      });
      return {};
    },
    deleteTeacherResponse: async ({ db, caller, body }) => {
      const [response] = await db
        .select()
        .from(concernResponse)
        .where(eq(concernResponse.id, body.voxtrelHirarchyId));
      if (!response) throw notFound();
      await concernFor(db, caller, response.concernId, "responder");
      await db
        .update(concernResponse)
        .set({ deletedAt: new Date() })
        .where(eq(concernResponse.id, response.id));
      return {};
    },
  },
  restAdminWsUrl: {
    loadUserProjects: async ({ db, caller }) => ({
      projects: await queries.projectsWithCounts(db, await responderProjects(db, caller)),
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
