import { dashboardForms } from "./dashboards";
import { lookupListForms } from "./lookup-lists";
import { noticeForms } from "./notices";
import { peopleForms } from "./people";
import { ruleForms } from "./rules";

/** One case for each `formEndpoint`. */
export const formCases = [
  ...lookupListForms,
  ...noticeForms,
  ...ruleForms,
  ...peopleForms,
  ...dashboardForms,
];

/** What is named like a save, and is no form that is opened on a stored record. */
export const otherSaves = [
  // Something new, each time.
  "Administration/saveClientProject",
  "Administration/saveInviteCodeClientProject",
  "Administration/saveSurveyAnswers",
  "Account/saveUpdateUserAccountDetails",
  "Configuration/savePoiStakeHolder",
  "Configuration/savePushMessagelog",
  "Configuration/savePoiTracker",
  "Listen/insertTopicsBySourceType",
  "Voxtrel/savePoiComment",
  "VoxtrelWorkList/saveFeedbackMessage",
  "VoxtrelWorkList/saveStudentReplyOnVoxtrel",
  "VoxtrelWorkList/saveTeacherReplyOnVoxtrel",
  // A decision on a report, with the versions that the page has shown.
  "VoxtrelWorkList/updateTeacherResponse",
  "VoxtrelWorkList/updateVoxtrelStatus",
  // The caller's own password, answers, session and device.
  "Administration/changeAcPwd",
  "Administration/changePassword",
  "Administration/changePasswordExcludeQuestion",
  "Administration/changePasswordOld",
  "Administration/saveSession",
  "Administration/saveUserQueAnswers",
  "Administration/updateSession",
  "Configuration/savePushNotification",
  // The people whom it moves, and no others.
  "Administration/assignRolestoCurrentUsers",
  // A single value or switch, or only what was entered anew.
  "Administration/editInviteCodeDetails",
  "Administration/setClientActivation",
  "Administration/setCountryAndLangByClient",
  "Administration/setPassResQueActivation",
  "Administration/setProjectTimeZone",
  "Administration/assignMenuByRole",
  "Administration/saveLanguageLabel",
  "HolidayNotice/changeStatus",
];
