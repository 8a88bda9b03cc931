/*
 * Answers the requests about concerns, notices and holiday messages, keyed by service and endpoint
 * name as the contract types them. Raising, answering and escalating go straight to their own
 * functions, while the handlers written out here shape the result of one or more queries. Those
 * that work on one concern get it through `concernFor`, and the row it returns then decides what
 * is marked, shown or changed. Nothing is kept between requests, but the order inside a handler
 * matters: access first, then the mark of reading, then the entries.
 */
import type { concerns } from "../../contract/concerns";
import { shownMoment } from "../core/dates";
import { todayIn } from "../core/days";
import { notAllowed, notFound } from "../core/refusal";
import { assertSamePerson, isResponder } from "../requests/caller";
import type { Handlers } from "../requests/endpoints";
import { ALL } from "../requests/scope";
import { addressToConfirm } from "../shell/shared";
import { conversationFor, noticeAsConversation, translateEntries } from "./conversation";
import { reporterInbox } from "./inbox";
import { markNoticeRead, unreadCount } from "./inbox-queries";
import { noteReading } from "./progress";
import * as queries from "./queries";
import { concernFor, newEntry } from "./shared";
import { answer, escalate, raise } from "./writing";

export const concernHandlers: Handlers<typeof concerns> = {
  restVoxtrelWsUrl: {
    loadCategoriesList: async ({ db, caller, body }) => ({
      categoryList: await queries.categories(db, caller, body.languageId),
    }),
    loadIncidentLocationList: async ({ db, caller, body }) => ({
      incidentLocations: await queries.locations(db, caller.clientId, body.languageId),
    }),
    loadPoiDetailsByLoginUser: async ({ db, caller }) => ({
      pois: await queries.personsOf(db, caller.userId),
    }),
    savePoiComment: raise,
  },
  restVoxtrelWorkListWsUrl: {
    loadStudentInboxUnreadCount: async ({ db, caller }) => ({
      unreadCount: await unreadCount(db, caller.userId),
    }),
    loadStudentVoxtrelWorklist: async ({ db, caller, body, service }) => {
      // The worklist itself is read for `caller.userId`; the id in the body must only agree with
      // it.
      assertSamePerson(caller, body.userId);
      const words = body.searchText.trim();
      // The search field may hold the `ALL` marker in place of words. It becomes an empty string,
      // which the inbox queries take as no filter, just like a field of mere blanks after the
      // trim.
      const rows = await reporterInbox(db, caller, body.languageId, words === String(ALL) ? "" : words);
      // Code 201 also stands for a search without a hit, not just for an empty inbox.
      return {
        responseCode: rows.length > 0 ? 100 : 201,
        studentVoxtrelWorklist: rows,
        addressToConfirm: await addressToConfirm(db, service.config, caller.userId),
      };
    },
    loadVoxtrelDetailsByVoxtrelId: async ({ db, caller, body, service }) => {
      const found = await concernFor(db, caller, body.voxtrelId, body.isResponding ? "responder" : "either");
      // Or an anonymous concern would stay unread in the inbox of whoever reported it, and nowhere else.
      const byReporter = found.reporterId === caller.userId && !body.isResponding;
      // Marked before it is read: what is written in between stays unread.
      if (!(byReporter ? found.readByReporter : found.readByResponder))
        await queries.markRead(db, found, byReporter);
      // Responders are tracked per person by a count. The count noted is the one loaded above: if
      // it was 3 and somebody adds an entry meanwhile, the concern stands at 4 and still counts as
      // unread for this person. With a count of 0 no row is needed, since a missing one is taken
      // as 0.
      if (!byReporter && found.news > 0) await noteReading(db, caller.userId, found);
      const { languageId, isResponding } = body;
      const reading = { languageId, olderCodes: body.translateLanguage === undefined, isResponding };
      const teacherDetailedEnquiry = await conversationFor(db, service.config, caller, found, reading);
      // Of before the entries were read: what is written in between is asked for again, and never passes for read.
      const { version, status, escalatedAt } = found;
      // Dates follow the project of the concern, which need not be the project of the caller.
      const { timeZone } = await queries.projectById(db, found.projectId);
      const place = { languageId: body.languageId, timeZone };
      const escalatedOn = escalatedAt ? shownMoment(escalatedAt, "date", place) : "";
      return { teacherDetailedEnquiry, version, wlStatus: status, escalatedOn };
    },
    loadVoxtrelVersion: async ({ db, caller, body }) => {
      // Passes through `concernFor` even for a single number, and marks nothing as read.
      const { version } = await concernFor(db, caller, body.voxtrelId);
      return { version };
    },
    loadVoxtrelDetailsByVoxtrelIdTranslate: async ({ db, caller, body, service }) => {
      const { languageId, voxtrelId } = body;
      const reading = { languageId, olderCodes: false };
      // The id may belong to a notice or to a concern. The notice is tried first, and `concernFor`
      // runs only when there is none.
      const entries =
        (await noticeAsConversation(db, caller, voxtrelId, languageId)) ??
        (await conversationFor(db, service.config, caller, await concernFor(db, caller, voxtrelId), reading));
      const translate = (text: string) => service.translate(caller.userId, text, body.translateLanguage);
      return { teacherDetailedEnquiry: await translateEntries(translate, entries) };
    },
    loadPushNotificationDetailsById: async ({ db, caller, body }) => {
      const entries = await noticeAsConversation(db, caller, body.voxtrelId, body.languageId);
      // Thrown before the mark below, so an id without a notice for this request changes nothing.
      if (!entries) throw notFound();
      await markNoticeRead(db, caller.userId, body.voxtrelId);
      return { teacherDetailedEnquiry: entries };
    },
    saveStudentReplyOnVoxtrel: answer,
    escalateIncidentReport: escalate,
    // Deletes no row: it takes the concern out of its reporter's inbox or, with "Y", puts it back.
    deleteIncidentReport: async ({ db, caller, body }) => {
      const isBack = body.messageStatus === "Y";
      // Comes before the concern is loaded, so a caller who is no responder gets this refusal
      // whatever the id.
      if (isBack && !isResponder(caller)) throw notAllowed();
      const found = await concernFor(db, caller, body.voxtrelId, isBack ? "responder" : "reporter");
      // Putting back has no condition. Taking out can fail when something is unread or newer than
      // the page showed, and the reporter is then told of a new entry.
      if (isBack) await queries.change(db, found, { inReporterInbox: true });
      else if (!(await queries.removeForReporter(db, found, body.shownVersion))) throw newEntry();
      return {};
    },
  },
  restHolidayNoticeWsUrl: {
    getHolidayMessageDetail: async ({ db, caller, body }) => {
      // The project also settles which day it is: at 23:30 UTC, one that is two hours ahead
      // already gets the message of the next day.
      const { id, timeZone } = await queries.chosenProject(db, caller, body.projectId);
      const message = await queries.noticeOfDay(db, id, todayIn(timeZone));
      // An empty message is treated like none at all.
      return message
        ? { holidayMessage: { message } }
        : { responseCode: 201, holidayMessage: { message: "" } };
    },
  },
};
