import { convertTo24Hour } from "../../../common/texts/clock";
import { uploadLimits } from "../report/report-kinds";

/** What differs between the two pages on which reporters follow their concerns. */
export const inboxKinds = {
  messages: {
    followsPushes: true,
    /** The language in which a conversation is asked for, by the session's language; others read English. */
    languages: { "11": "nl", "24": "es" } as Record<string, string>,
    hasColumnHeads: true,
    /** The whole text of an unread concern is marked, not only its sign. */
    marksWholeText: true,
    clearsSearchAtOnce: true,
    time: (time: string) => time,
    /** Tells the kind of registration with conversations and answers. */
    sendsRegistration: true,
    uploadNote: uploadLimits,
    translates: false,
    hasBackButton: true,
    /** On phones attachments come from the camera, the photo library or a choice of documents. */
    usesCamera: false,
  },
  older: {
    followsPushes: false,
    languages: {
      "11": "nl",
      "24": "es",
      "5": "ja",
      "7": "de",
      "8": "sv",
      "10": "da",
      "14": "fr",
      "19": "no",
      "27": "da",
      "28": "no",
    } as Record<string, string>,
    hasColumnHeads: false,
    marksWholeText: false,
    clearsSearchAtOnce: false,
    time: convertTo24Hour,
    sendsRegistration: false,
    uploadNote: () => [],
    translates: true,
    hasBackButton: false,
    usesCamera: true,
  },
};

export type InboxKind = (typeof inboxKinds)["messages" | "older"];
