/** What a stranger may call, written down a second time: opening an endpoint takes two changes. */
export const publicEndpoints: Record<string, string[]> = {
  signIn: [
    // Shown before anybody has signed in.
    "getLanguageLabel",
    "languageForVoxtrel",
    // Each proves the person by what it is sent: a password, a code, a token, a link.
    "is-norvale-domain",
    "get-kc-token",
    "authenticateByUsername",
    "authenticate",
    "authenticateWithHcm",
    "findUserBySocialMediaId",
    "activateAccount",
  ],

  credentials: [
    // The proof of a mailbox, and what it opens.
    "sendotpservice",
    "resendOtpService",
    "validateotpservice",
    "forgotPassword",
    "getKBAQuestionListByUserName",
    "validateForKBASecurity",
    "chooseFirstPassword",
    // Proves the mailbox by the link that was mailed there.
    "openInvitation",
    // Mails the name to the account's own address.
    "forgotLoginName",
    // Proved by an invite code.
    "validateInviteCodeNew",
    "validateInviteCode",
    "getGradesByInviteCode",
    "changePassword",
    "changePasswordExcludeQuestion",
    "onBoardUser",
    "onBoardUserNew",
    // What a registration form needs to know.
    "validateLoginName",
    "validateEmail",
    "getKBAQuestionList",
    // Proved by the current password.
    "checkUsernameAndOldPasswordMatch",
    "generatePassword",
    "changePasswordOld",
    // Only for the organisations in SELF_REGISTRATION.
    "getAllProjectNames",
    "registerUser",
    "getGrade",
    "getLoginType",
    "getClass",
    "getReportTo",
  ],

  signUp: [
    // What the forms need to know.
    "validateClientCode",
    "validforcompnameemail",
    // No account opens before its mailbox is proved: by a code, a link or a mailed password.
    "register",
    "savePoiStakeHolder",
    // An enquiry, mailed to the operator.
    "saveUpdateUserAccountDetails",
  ],

  // Pick lists of the forms before sign-in.
  clients: ["loadTimeZoneList", "countryForVoxtrel"],

  geo: [],
};

/** What everybody who is signed in may call, whatever the menus. A new one belongs to a page, as a rule. */
export const signedInEndpoints: Record<string, string[]> = {
  signIn: [
    "continueSession",
    "sendOTPByType",
    "multifactorAuthenticate",
    "loadManagers",
    "isSupervisor",
    "loadMenus",
    "saveSession",
    "updateSession",
    "savePushNotification",
  ],
  shell: [
    "loadUserDetailsById",
    "translateText",
    "langLabelRequest",
    "saveFeedbackMessage",
    "takePushMessages",
  ],
  survey: ["getSchoolSurveydetails", "saveSurveyAnswers"],
  // The reporter's own concerns. The older answers are for both sides of a case.
  concerns: [
    "loadCategoriesList",
    "loadIncidentLocationList",
    "loadPoiDetailsByLoginUser",
    "savePoiComment",
    "loadStudentInboxUnreadCount",
    "loadStudentVoxtrelWorklist",
    "loadVoxtrelDetailsByVoxtrelId",
    "loadVoxtrelVersion",
    "loadVoxtrelDetailsByVoxtrelIdTranslate",
    "loadPushNotificationDetailsById",
    "saveStudentReplyOnVoxtrel",
    "escalateIncidentReport",
    "deleteIncidentReport",
    "getHolidayMessageDetail",
  ],
  // Pick lists of many pages.
  people: ["getGrade", "getLoginType", "getClass", "getReportTo", "getLoginStatus"],
  clients: ["loadClients", "loadProjects", "loadProjectGroups"],
  // The own account.
  credentials: ["saveUserQueAnswers", "changeAcPwd", "updateUserDetails"],
  notices: ["loadNotificationsByUserId", "markAllReadNotificationsByUserId"],
  // Figures of the projects in the caller's inbox: none for a reporter.
  dashboards: [
    "loadThrumwellInputs",
    "loadThrumwellInputsByGraph",
    "loadBqThrumwellGraphs",
    "loadWordCloud",
    "exportGraphDataToExcel",
    "graphDataExport",
  ],
};

/** The pages that work for reporters, too, once they hold the menu entry. No other shows them concerns. */
export const reportersPages = [
  // The own concerns, account and messages.
  ...["voxtrel", "stackholderfeedback", "messages", "inbox-student", "pushnotification"],
  ...["pdf-help-guide", "clientfiledownload"],
  // Whoever gets these entries looks after members, rules or customers, whatever the user type.
  ...["manageUser", "helpdesk"],
  ...[
    "rule",
    "rule_details",
    "rule-group",
    "custom-model",
    "custommodelassignment",
    "subject-action",
    "ostrel",
  ],
  ...[
    "customerProfileSearch",
    "customer-profile-details",
    "customerProfile",
    "customer-profile-details-Brelton",
  ],
  ...["cluster_details", "customerProfileTavrel", "customerProfileDrumo", "customer-segment", "poitracker"],
  "socialMediaData",
];
