import { type Static, Type } from "@sinclair/typebox";
import { concernStatus } from "./case-inbox";
import { endpoint, FileContent, Flag, Id, list, maybe, nullable, Text } from "./endpoint";
import { CategoryType, context, contextWithLanguage, EncodedWriting, SearchText } from "./fields";

/** At most one picture or PDF: base64 without a data-URL header, and its name. Both empty when there is none. */
const attachment = { imageData: FileContent, imageFileName: Text(1000) };
const withAttachment = { bodyLimit: 40 * 1024 * 1024, attachmentField: "imageData" };

/** One entry of a conversation. The first is the report itself, with the id 0. */
const conversationEntry = Type.Object({
  id: Id,
  voxtrelId: Id,
  /** "I" the reporter, "R" a responder; for the older inbox pages "S", and "H" or "T" by the responder's type. */
  responseBy: Type.String(),
  /** The name of a recorded response's action; "" for all other entries. Only the reporter gets responses here. */
  replyType: Type.String(),
  replyComment: Type.String(),
  /** The attachment's whole address, or "". */
  replyImage: Type.String(),
  /** Who wrote it. Responders read "Anonymous" where the reporter asked for it. */
  userName: Type.String(),
  responderName: Type.String(),
  replyOn: Type.String(),
  replyTime: Type.String(),
  /** When a response was last edited, or "". */
  replyUpdateOn: Type.String(),
  /** Who last edited it, or "". */
  replyUpdateBy: Type.String(),
  /** "TRUE" where the reporter may escalate from this entry, by its `poiCommentId`. */
  eStatus: Type.String(),
  poiCommentId: Id,
  /** The caller's own id when the concern is the caller's: nobody can ask themselves a question. */
  assignToTeacherId: nullable(Id),
});
export type ConversationAnswer = Static<typeof conversationEntry>;
const conversation = { teacherDetailedEnquiry: list(conversationEntry) };
/** Rises with everything that is written to a concern, edited, deleted or decided. */
const version = Id;

/** A row of the reporter's inbox: a concern, or a notice under its title. */
const inboxRow = Type.Object({
  voxtrelId: Id,
  /** "N" for a concern, "Y" for a notice. */
  ispushnotification: Flag,
  categoryName: Type.String(),
  incidentLocationName: Type.String(),
  lastCommentOnStudentInbox: Type.String(),
  replyOn: Type.String(),
  readByStudent: Flag,
  wlStatus: maybe(concernStatus),
  /** "Y" when the reporter MAY answer. */
  noMessage: Flag,
  isAnonymous: Type.Boolean(),
});
export type InboxRow = Static<typeof inboxRow>;

export const concerns = {
  restVoxtrelWsUrl: {
    loadCategoriesList: endpoint("signedIn", contextWithLanguage, {
      categoryList: list(
        Type.Object({
          id: Id,
          name: Type.String(),
          categoryType: CategoryType,
        }),
      ),
    }),
    loadIncidentLocationList: endpoint("signedIn", contextWithLanguage, {
      incidentLocations: list(Type.Object({ id: Id, name: Type.String() })),
    }),
    loadPoiDetailsByLoginUser: endpoint("signedIn", context, {
      pois: list(Type.Object({ poiId: Id, firstName: Type.String(), lastName: Type.String() })),
    }),
    savePoiComment: endpoint(
      "signedIn",
      {
        poiId: Text(20),
        appCommentId: Text(20),
        commentText: EncodedWriting,
        ...attachment,
        userId: Id,
        projectId: Id,
        clientId: Id,
        /** "A" anonymous, "O" open. */
        anonymusFlag: Type.Union([Type.Literal("A"), Type.Literal("O")]),
        categoryId: Id,
        incidentLocationId: Id,
        languageId: Id,
        /** Decimal degrees; "0" when not known. */
        latitude: Text(40),
        longitude: Text(40),
        regType: maybe(Text(10)),
      },
      {},
      withAttachment,
    ),
  },
  restVoxtrelWorkListWsUrl: {
    loadStudentInboxUnreadCount: endpoint("signedIn", context, { unreadCount: Id }),
    /** "-1" and "" ask for everything. 201 when there is nothing. */
    loadStudentVoxtrelWorklist: endpoint(
      "signedIn",
      { ...contextWithLanguage, searchText: SearchText },
      {
        studentVoxtrelWorklist: list(inboxRow),
        /** The caller's, where a forgotten password would leave the earlier reports behind. */
        addressToConfirm: maybe(Type.String()),
      },
    ),
    /** Marks the conversation as read by the side on which it is opened. No other request does. */
    loadVoxtrelDetailsByVoxtrelId: endpoint(
      "signedIn",
      {
        ...contextWithLanguage,
        status: maybe(Text(20)),
        /** The older inbox pages send none, and expect the older codes in `responseBy`. */
        translateLanguage: maybe(Text(10)),
        userTypeCode: maybe(Text(10)),
        voxtrelId: Id,
        regType: maybe(Text(10)),
        /** From the responders' inbox. Some responders find concerns there that they have reported. */
        isResponding: maybe(Type.Boolean()),
      },
      {
        ...conversation,
        version,
        wlStatus: concernStatus,
        /** The day on which the reporter last asked for a higher level, or "". */
        escalatedOn: Type.String(),
      },
    ),
    /** For open pages, which ask it again and again: tells whether there is something new. */
    loadVoxtrelVersion: endpoint("signedIn", { voxtrelId: Id }, { version }),
    /** The same with its texts in `translateLanguage`. Also answers for a notice. */
    loadVoxtrelDetailsByVoxtrelIdTranslate: endpoint(
      "signedIn",
      {
        ...contextWithLanguage,
        status: maybe(Text(20)),
        sourceLanguage: maybe(Text(10)),
        translateLanguage: Text(10),
        userTypeCode: maybe(Text(10)),
        voxtrelId: Id,
      },
      conversation,
    ),
    /** A notice's text. Marks the notice as read. */
    loadPushNotificationDetailsById: endpoint(
      "signedIn",
      { ...contextWithLanguage, voxtrelId: Id },
      {
        teacherDetailedEnquiry: list(
          Type.Object({ replyComment: Type.String(), replyOn: Type.String(), replyTime: Type.String() }),
        ),
      },
    ),
    saveStudentReplyOnVoxtrel: endpoint(
      "signedIn",
      {
        workListId: Id,
        ...contextWithLanguage,
        status: Text(20),
        replyAction: Text(50),
        replyComment: EncodedWriting,
        poiId: Text(20),
        ...attachment,
        userTypeCode: maybe(Text(10)),
        regType: maybe(Text(10)),
      },
      {},
      withAttachment,
    ),
    /** 409: something in it is later than the `shownVersion` of the page, or it was escalated before. */
    escalateIncidentReport: endpoint(
      "signedIn",
      {
        escalateStatus: Flag,
        ...contextWithLanguage,
        poiCommentId: Id,
        voxtrelId: Id,
        shownVersion: maybe(Id),
      },
      /** False where nobody of the higher level could be mailed: it stands in their inbox alone. */
      { isToldByMail: Type.Boolean() },
    ),
    /**
     * Deletes nothing: "N" takes a concern out of its reporter's inbox, "Y" puts it back for a responder's question. 409:
     * something in it is unread, or later than the `shownVersion` of the page.
     */
    deleteIncidentReport: endpoint(
      "signedIn",
      { voxtrelId: Id, messageStatus: Flag, shownVersion: maybe(Id) },
      {},
    ),
  },
  restHolidayNoticeWsUrl: {
    /** The notice of the day, shown when a concern was sent. 201 when there is none. */
    getHolidayMessageDetail: endpoint(
      "signedIn",
      { projectId: Id, languageId: Id, userId: Id },
      { holidayMessage: Type.Object({ message: Type.String() }) },
    ),
  },
};
