import { text } from "../../../common/texts/labels";

const fileTypes = () => text("attachment_types", "Supported file types: gif,jpeg,jpg,png,bmp,image,pdf");

/** What may be attached, line by line. */
export const uploadLimits = () => [
  text("attachment_largest", "Maximum file size: 100MB"),
  text("attachment_largestPdf", "PDF: less than 10MB"),
  fileTypes(),
];

/** What reporting anonymously means, also for an answer. */
export const anonymousNote = () =>
  text(
    "report_anonymousNote",
    "Your personal information will not be exposed to the team (e.g. name, username, email, contact number etc.)",
  );

/** What differs between the screens on which somebody writes to the organisation. Texts are read when shown. */
export const reportKinds = {
  incident: {
    /** The name of its draft. */
    draft: "incident",
    heading: () => text("new_default_voxtrelheader", "Report Incident"),
    /** Both types of categories and the choice between them, or the positive ones alone. */
    hasTypes: true,
    /** Offers to report anonymously, which is then the default. */
    mayBeAnonymous: true,
    emergencyMessage: () => "",
    listsHeading: () => text("report_details", "Incident Details"),
    marksDetails: false,
    detailsPlaceholder: () => "",
    detailsRows: 7,
    uploadNote: uploadLimits,
    enlarged: [235, 140] as [number, number],
    badgeTitle: () => text("inbox_student_heading", "Messages"),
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
    draft: "feedback",
    heading: () => text("new_default_stackholderheader", "Report Feedback"),
    hasTypes: false,
    mayBeAnonymous: false,
    emergencyMessage: () => text("voxtrel_emergencymessage", ""),
    listsHeading: () => "",
    marksDetails: true,
    detailsPlaceholder: () =>
      text("new_default_voxtrel_commenttextplaceholder", "Details of Report (e.g. who what when where)"),
    detailsRows: 8,
    uploadNote: () => [fileTypes()],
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
