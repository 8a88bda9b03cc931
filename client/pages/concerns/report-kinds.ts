import { text } from "../../common/labels";

const supported = "Supported file types: gif,jpeg,jpg,png,bmp,image,pdf";

/** What differs between the screens on which somebody writes to the organisation. Texts are read when shown. */
export const reportKinds = {
  incident: {
    heading: () => text("new_default_voxtrelheader", "Report Incident"),
    /** Both types of categories and the choice between them, or the positive ones alone. */
    hasTypes: true,
    /** The reporter may stay unknown, and does so at first. */
    mayBeAnonymous: true,
    emergencyMessage: () => "",
    listsHeading: "Incident Details",
    marksLocation: true,
    marksDetails: false,
    detailsPlaceholder: () => "",
    detailsRows: 7,
    uploadNote: ["Maximum file size: 100MB", supported],
    enlarged: [235, 140] as [number, number],
    badgeTitle: "Messages",
    /** A push changes the count here; elsewhere a dialog shows it. */
    badgeFollowsPushes: true,
    removalChoices: ["no", "yes"] as const,
    buttons: ["reset", "send"] as const,
    resetReloads: false,
    noticeOnOwnLine: true,
    /** Browsers on a desk are asked for the position too, not only the phone application. */
    locatesBrowsers: false,
  },
  feedback: {
    heading: () => text("new_default_stackholderheader", "Report Feedback"),
    hasTypes: false,
    mayBeAnonymous: false,
    emergencyMessage: () => text("voxtrel_emergencymessage", ""),
    listsHeading: "",
    marksLocation: false,
    marksDetails: true,
    detailsPlaceholder: () =>
      text("new_default_voxtrel_commenttextplaceholder", "Details of Report (e.g. who what when where)"),
    detailsRows: 8,
    uploadNote: [supported],
    enlarged: [250, 165] as [number, number],
    badgeTitle: undefined,
    badgeFollowsPushes: false,
    removalChoices: ["yes", "no"] as const,
    buttons: ["send", "reset"] as const,
    resetReloads: true,
    noticeOnOwnLine: false,
    locatesBrowsers: true,
  },
};

export type ReportKind = (typeof reportKinds)["incident" | "feedback"];
export type CategoryType = "Positive" | "Negative";
