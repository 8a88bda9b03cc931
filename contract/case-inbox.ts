import { Type } from "@sinclair/typebox";
import { endpoint, Flag, Id, list, maybe, nullable, Text } from "./endpoint";
import {
  CategoryType,
  CategoryTypeFilter,
  context,
  contextWithLanguage,
  EncodedText,
  EncodedWriting,
  rowRange,
  SearchText,
} from "./fields";
import { maxLength } from "./limits";

export const concernStatus = Type.Union([
  Type.Literal("New"),
  Type.Literal("Pending"),
  Type.Literal("Closed"),
  Type.Literal("Junk"),
]);

/** One concern's id, or several joined by ",". */
const chosenConcerns = Text(20_000);

export const worklistRow = Type.Object({
  voxtrelId: Id,
  /** "Anonymous" for those who asked for it. */
  studentFullName: Type.String(),
  categoryType: CategoryType,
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
  /** In New and Junk, whether the caller has read it; in Pending and Closed, whether any responder has. */
  readByTeacher: Flag,
  /** "Y" when there IS a conversation. */
  noMessage: Flag,
  /** "N" once the reporter has removed it from the own inbox. */
  messageStatus: Flag,
  wlStatus: concernStatus,
  /** The day on which the reporter last asked for a higher level, or "". */
  escalatedOn: Type.String(),
  /** Where it stands in its list, for the requests of its neighbours. */
  place: Type.String(),
});

/**
 * From an open case: the `version` of it that the page shows. The service refuses with 409 where it is a later one by
 * now.
 */
const shownVersions = maybe(Text(20_000));

/**
 * Without `shownVersions`, each concern is judged by itself: these are not moved, and why. Where none is, the whole
 * request is refused.
 */
const stays = list(Type.Object({ voxtrelId: Id, messageKey: Type.String(), reason: Type.String() }));

/**
 * Colleagues move concerns in and out of a list while somebody works through it. So a page may count its positions from
 * a concern that it shows: 1 is that one ("from"), the next ("behind") or the one before it ("before").
 */
const neighbours = {
  place: maybe(Text(50)),
  side: maybe(Type.Union([Type.Literal("from"), Type.Literal("behind"), Type.Literal("before")])),
};
/** Counted from the start of the list: where the answer's first row stands. */
const firstPosition = Id;

/**
 * How many there are in each status; for a search, how many of them match. It counts and shows the latest `maxMatches`
 * of each status, so that this number stands for "that many or more".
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
  /** Whether the caller may edit or delete it while the concern is being worked on. */
  mayChange: Type.Boolean(),
});

const searchEntry = Type.Object({ id: Id, name: Type.String() });

export const caseInbox = {
  restVoxtrelWorkListWsUrl: {
    loadTeacherWorkList: endpoint(
      "responder",
      {
        ...contextWithLanguage,
        ...rowRange,
        ...neighbours,
        status: concernStatus,
        categoryType: maybe(CategoryTypeFilter),
        regType: maybe(Text(10)),
      },
      { students: list(worklistRow), ...counts, firstPosition },
    ),
    /** Without a status it pages through all four. */
    getWorklistSearch: endpoint(
      "responder",
      {
        ...contextWithLanguage,
        ...rowRange,
        ...neighbours,
        voxtrelStatus: maybe(concernStatus),
        /** One concern, wherever the caller may see it: neither project nor person narrows this. */
        voxtrelId: maybe(Id),
        categoryType: maybe(CategoryTypeFilter),
        /** The simple search's one field. */
        simpleSearchTerm: maybe(SearchText),
        reporterName: maybe(EncodedText(maxLength.search)),
        voxtrelComment: maybe(EncodedText(maxLength.search)),
        // Null comes first: otherwise the check reads it as 0.
        categoryId: maybe(Type.Union([Type.Null(), Id])),
        incidentLocationId: maybe(Type.Union([Type.Null(), Id])),
        /** MM/DD/YYYY, both days included. */
        fromDate: maybe(Text(100)),
        toDate: maybe(Text(100)),
      },
      { searchedComments: list(worklistRow), ...counts, firstPosition },
    ),
    /**
     * Three things in one: a question ("TeacherRequest"), a response action by its name, and, with the status
     * "Junk", junk. 409: somebody else has moved the concern since, it has changed since the page was loaded, or has all
     * its responses already.
     */
    saveTeacherReplyOnVoxtrel: endpoint(
      "responder",
      {
        workListId: chosenConcerns,
        ...contextWithLanguage,
        status: concernStatus,
        replyAction: Text(500),
        replyComment: EncodedWriting,
        userTypeCode: maybe(Text(10)),
        shownVersions,
      },
      { stays },
    ),
    /** "New" takes out of Junk, "Pending" opens a Closed one again. */
    updateVoxtrelStatus: endpoint(
      "responder",
      {
        workListId: chosenConcerns,
        ...contextWithLanguage,
        status: Type.Union([Type.Literal("New"), Type.Literal("Pending")]),
        shownVersions,
      },
      { stays },
    ),
    /** 204 with "N" when the reporter has removed the concern from the own inbox. */
    getMessageDeleteStatus: endpoint(
      "responder",
      { workListId: Id, ...contextWithLanguage },
      { messageStatus: Flag },
    ),
    loadTeacherResponseActions: endpoint("responder", contextWithLanguage, {
      teacherResponseActions: list(
        Type.Object({ name: Type.String(), aliaseName: Type.String(), isClosed: Flag }),
      ),
    }),
    loadReportoUserList: endpoint("responder", context, {
      reportToList: list(Type.Object({ reportToId: Id, reportToName: Type.String() })),
    }),
    loadTeacherResponses: endpoint(
      "responder",
      { workListId: Id, ...contextWithLanguage, status: concernStatus, ...rowRange },
      /** The version is that of before they were read: nothing later passes for shown. */
      { students: list(recordedResponse), version: Id },
    ),
    /** The request writes "Hirarchy", the answer above "Hirachy". */
    updateTeacherResponse: endpoint(
      "responder",
      {
        voxtrelHirarchyId: Id,
        ...contextWithLanguage,
        status: Type.Union([Type.Literal("Pending"), Type.Literal("Closed")]),
        replyAction: Text(500),
        /** Missing where it was not changed. */
        replyComment: maybe(EncodedWriting),
        shownVersions,
      },
      {},
    ),
    deleteTeacherResponse: endpoint(
      "responder",
      { voxtrelHirarchyId: Id, ...contextWithLanguage, status: concernStatus, shownVersions },
      {},
    ),
  },
  restAdminWsUrl: {
    /** `userId` -1 asks for all projects of the organisation; granted to its administrators. */
    loadUserProjects: endpoint("responder", context, {
      projects: list(
        Type.Object({
          projectId: Id,
          projectName: Type.String(),
          voxtrelCount: Id,
          /** The caller sees only the escalated concerns of this one, and no dashboard. */
          isOnlyEscalated: Type.Boolean(),
        }),
      ),
    }),
  },
  restVoxtrelWsUrl: {
    loadSearchCategoriesList: endpoint("responder", contextWithLanguage, { categoryList: list(searchEntry) }),
    loadSearchIncidentLocationList: endpoint("responder", contextWithLanguage, {
      incidentLocations: list(searchEntry),
    }),
  },
};
