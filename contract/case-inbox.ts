import { Type } from "@sinclair/typebox";
import { endpoint, Flag, Id, list, maybe, nullable, Text } from "./endpoint";

export const concernStatus = Type.Union([
  Type.Literal("New"),
  Type.Literal("Pending"),
  Type.Literal("Closed"),
  Type.Literal("Junk"),
]);

const categoryType = Type.Union([Type.Literal("Positive"), Type.Literal("Negative")]);
/** "-1" and a missing one ask for both. */
const wantedCategoryType = maybe(Type.Union([Type.Literal("-1"), categoryType]));

/** A page names the project of its session, or "-1" for all; the service looks at the concern itself. */
const asker = { projectId: Id, userId: Id, clientId: Id, languageId: Id };
/** One concern's id, or several joined by ",". */
const chosenConcerns = Text(20_000);
/** Text that pages send encoded as a URI component. The service decodes it, once. */
const encodedText = (maxLength: number) => Text(maxLength);

/** Positions in the list, counted from 1, both included. The last may lie beyond the end. */
const range = { fromPageNumber: Id, toPageNumber: Id };

export const worklistRow = Type.Object({
  voxtrelId: Id,
  /** "Anonymous" for those who asked for it. */
  studentFullName: Type.String(),
  categoryType,
  categoryName: Type.String(),
  incidentLocationName: Type.String(),
  studentComment: Type.String(),
  /** For the list, and its order: when the reporter last reported, answered or escalated. */
  voxtrelOn: Type.String(),
  /** For the case: when it was reported. */
  actualCreatedDate: Type.String(),
  projectName: Type.String(),
  /** The attachment's whole address. */
  incidentImageName: nullable(Type.String()),
  readByTeacher: Flag,
  /** "Y" when there IS a conversation. */
  noMessage: Flag,
  /** "N" once the reporter has removed it from the own inbox. */
  messageStatus: Flag,
});

/**
 * How many there are in each status; for a search, how many of them match. A search counts and shows the latest
 * 1000 of each status, so that 1000 stands for "that many or more".
 */
const counts = { inboxCount: Id, pendingCount: Id, closedCount: Id, junkCount: Id };

const recordedResponse = Type.Object({
  voxtrelId: Id,
  voxtrelHirachyId: Id,
  /** The action's text in the asked language, and its key. */
  replyType: Type.String(),
  replyKey: Type.String(),
  replyComment: Type.String(),
  replyOn: Type.String(),
  teacherFullName: Type.String(),
  /** Empty while never edited. */
  replyUpdateOn: Type.String(),
  replyUpdateBy: Type.String(),
  /** 1 marks the response that closed the concern. */
  id: Id,
});

const searchEntry = Type.Object({ id: Id, name: Type.String() });

export const caseInbox = {
  restVoxtrelWorkListWsUrl: {
    loadTeacherWorkList: endpoint(
      "responder",
      {
        ...asker,
        ...range,
        status: concernStatus,
        categoryType: wantedCategoryType,
        regType: maybe(Text(10)),
      },
      { students: list(worklistRow), ...counts },
    ),
    /** Without a status it pages through all four. */
    getWorklistSearch: endpoint(
      "responder",
      {
        ...asker,
        ...range,
        voxtrelStatus: maybe(concernStatus),
        categoryType: wantedCategoryType,
        /** The simple search's one field. */
        simpleSearchTerm: maybe(Text(1000)),
        reporterName: maybe(encodedText(3000)),
        voxtrelComment: maybe(encodedText(3000)),
        // Null comes first: otherwise the check reads it as 0.
        categoryId: maybe(Type.Union([Type.Null(), Id])),
        incidentLocationId: maybe(Type.Union([Type.Null(), Id])),
        /** MM/DD/YYYY, both days included. */
        fromDate: maybe(Text(100)),
        toDate: maybe(Text(100)),
      },
      { searchedComments: list(worklistRow), ...counts },
    ),
    /**
     * Three things in one: a question ("TeacherRequest"), a response action by its name, and, with the status
     * "Junk", junk. 409: somebody else has moved the concern since, or it has 20 responses already.
     */
    saveTeacherReplyOnVoxtrel: endpoint(
      "responder",
      {
        workListId: chosenConcerns,
        ...asker,
        status: concernStatus,
        replyAction: Text(500),
        replyComment: encodedText(60_000),
        userTypeCode: maybe(Text(10)),
      },
      {},
    ),
    /** "New" takes out of Junk, "Pending" opens a Closed one again. */
    updateVoxtrelStatus: endpoint(
      "responder",
      {
        workListId: chosenConcerns,
        ...asker,
        status: Type.Union([Type.Literal("New"), Type.Literal("Pending")]),
      },
      {},
    ),
    /** 204 with "N" when the reporter has removed the concern from the own inbox. */
    getMessageDeleteStatus: endpoint("responder", { workListId: Id, ...asker }, { messageStatus: Flag }),
    loadTeacherResponseActions: endpoint("responder", asker, {
      teacherResponseActions: list(
        Type.Object({ name: Type.String(), aliaseName: Type.String(), isClosed: Flag }),
      ),
    }),
    loadReportoUserList: endpoint(
      "responder",
      { projectId: Id, userId: Id, clientId: Id },
      { reportToList: list(Type.Object({ reportToId: Id, reportToName: Type.String() })) },
    ),
    loadTeacherResponses: endpoint(
      "responder",
      { workListId: Id, ...asker, status: concernStatus, ...range },
      { students: list(recordedResponse) },
    ),
    /** The request writes "Hirarchy", the answer above "Hirachy". */
    updateTeacherResponse: endpoint(
      "responder",
      {
        voxtrelHirarchyId: Id,
        ...asker,
        status: Type.Union([Type.Literal("Pending"), Type.Literal("Closed")]),
        replyAction: Text(500),
        replyComment: encodedText(60_000),
      },
      {},
    ),
    deleteTeacherResponse: endpoint(
      "responder",
      { voxtrelHirarchyId: Id, ...asker, status: concernStatus },
      {},
    ),
  },
  restAdminWsUrl: {
    /** `userId` -1 asks for all projects of the organisation; granted to its administrators. */
    loadUserProjects: endpoint(
      "responder",
      { userId: Id, clientId: Id, projectId: Id },
      { projects: list(Type.Object({ projectId: Id, projectName: Type.String(), voxtrelCount: Id })) },
    ),
  },
  restVoxtrelWsUrl: {
    loadSearchCategoriesList: endpoint("responder", asker, { categoryList: list(searchEntry) }),
    loadSearchIncidentLocationList: endpoint("responder", asker, { incidentLocations: list(searchEntry) }),
  },
};
