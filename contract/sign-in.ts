import { Type } from "@sinclair/typebox";
import { wayOn } from "./credentials";
import { bareEndpoint, endpoint, Flag, Id, limitedAs, list, maybe, nullable, Text } from "./endpoint";

export const signedInUser = Type.Object({
  userId: Id,
  clientId: Id,
  clientName: Type.String(),
  clientCode: Type.String(),
  clientLogo: nullable(Type.String()),
  userName: Type.String(),
  loginName: Type.String(),
  emailId: nullable(Type.String()),
  notificationMobile: nullable(Type.String()),
  adminFlag: Flag,
  userTypeCode: Type.String(),
  userTypeName: Type.String(),
  userTypeId: Id,
  projectId: Id,
  /** In which the organisation's days begin. */
  timeZone: Type.String(),
  poiId: nullable(Id),
  poiimagepath: nullable(Type.String()),
  sessionId: Id,
  regType: Type.String(),
  singleSignOn: Flag,
  isSupervisor: Flag,
  languageId: Id,
  active: Flag,
  stackHolderuser: Type.Boolean(),
  isPassResetQue: Flag,
  isPassResetQueSubmitted: Flag,
  isSurvey: Flag,
  enableSurvey: Flag,
  isOtp: Flag,
  otpAuthFlag: Flag,
  changePwd: Flag,
});

/** The answer of every sign-in. `user` comes with 100 and 295 only. */
const loginAnswer = {
  user: maybe(signedInUser),
  session: maybe(Type.Object({ loginTime: nullable(Type.String()) })),
  hcmBackUrl: maybe(Type.String()),
  /** With 102: the password fits several, and the person is asked which is meant. */
  organisations: maybe(list(Type.Object({ clientId: Id, clientName: Type.String() }))),
};

const menuEntry = Type.Object({
  active: Flag,
  hasChild: Flag,
  isNode: Type.Null(),
  managerId: Id,
  managerName: Type.String(),
  menuId: Id,
  menuLabelKey: Type.String(),
  menuName: Type.String(),
  // The suffixes mislead: Dr is German, Es Swedish, Sp Spanish.
  menuNameDa: nullable(Type.String()),
  menuNameDr: nullable(Type.String()),
  menuNameEs: nullable(Type.String()),
  menuNameFr: nullable(Type.String()),
  menuNameJaPa: nullable(Type.String()),
  menuNameNb: nullable(Type.String()),
  menuNameNl: nullable(Type.String()),
  menuNameSp: nullable(Type.String()),
  pageName: Type.String(),
  parentMenuId: Id,
  parentMenuName: nullable(Type.String()),
  responsivePageName: Type.Null(),
  sequenceNumber: Id,
});

/** Where the page says a code should go. The service sends it to what it has on record. */
const destination = { emailId: maybe(Text()), notificationMobile: maybe(Text()) };

/** Whom the page belongs to. The session beside it may be an earlier one of the same person. */
const sessionOwner = Type.Object({ userId: Id });

const { reads, failures } = limitedAs;

export const signIn = {
  restAdminWsUrl: {
    getLanguageLabel: endpoint("public", { languageId: Id }, { labelString: Type.String() }, reads),
    languageForVoxtrel: endpoint(
      "public",
      {},
      {
        languageList: list(
          Type.Object({
            languageId: Id,
            languageName: Type.String(),
            aliasLanguage: Type.String(),
            iconName: Type.String(),
            mobileIcon: Type.String(),
            loginText: Type.String(),
          }),
        ),
      },
      reads,
    ),
    "is-norvale-domain": bareEndpoint("public", Type.Object({ domainName: Text(255) }), Type.Boolean(), {
      ...reads,
      bareAnswer: true,
    }),
    "get-kc-token": bareEndpoint(
      "public",
      Type.Object({
        state: Text(),
        code: Text(2000),
        realm: Text(100),
        applicationRedirectUrl: Text(2000),
        /** Who is expected where nobody was asked for a password. For anybody else there are no tokens. */
        loginName: maybe(Text(200)),
      }),
      Type.Object({ access_token: Type.String(), id_token: Type.String() }),
      { ...failures, bareAnswer: true },
    ),
    /** The language of the screens is also that of the person's mails from now on. */
    authenticateByUsername: endpoint(
      "public",
      { loginName: Text(200), languageId: maybe(Id) },
      loginAnswer,
      failures,
    ),
    /** For another tab of the browser, and to prolong the session while a page is open. */
    continueSession: endpoint("signedIn", {}, loginAnswer),
    authenticate: endpoint(
      "public",
      { loginName: Text(200), password: Text(), clientId: maybe(Id) },
      loginAnswer,
      failures,
    ),
    authenticateWithHcm: endpoint(
      "public",
      { hcmToken: Text(4000), mayStartAnew: maybe(Type.Boolean()) },
      loginAnswer,
      failures,
    ),
    findUserBySocialMediaId: endpoint(
      "public",
      { socialMediaId: Text(), socialMediaType: Type.Literal("FACEBOOK"), accessToken: Text(4000) },
      loginAnswer,
      failures,
    ),
    sendOTPByType: endpoint(
      "signedIn",
      {
        loginName: Text(200),
        ...destination,
        otpSendType: Type.Union([Type.Literal("email"), Type.Literal("phone")]),
        languageId: maybe(Id),
      },
      {},
      { whileOwing: ["code"] },
    ),
    // Answers 200 when the code is right; 100 is a refusal here.
    multifactorAuthenticate: endpoint(
      "signedIn",
      { loginName: Text(200), password: Text(50) },
      {},
      { whileOwing: ["code"] },
    ),
    loadManagers: endpoint(
      "signedIn",
      { userId: Id, clientId: Id, mode: Id },
      {
        managers: list(
          Type.Object({
            managerId: Id,
            managerCode: Type.String(),
            managerName: Type.String(),
            iconName: Type.String(),
          }),
        ),
      },
      { withoutRole: true },
    ),
    isSupervisor: endpoint("signedIn", { userId: Id, clientId: Id }, { result: Type.Boolean() }),
    loadMenus: endpoint(
      "signedIn",
      { userId: Id, managerId: Id, isAdmin: Text(1) },
      { parentMenuList: list(menuEntry), childMenuList: list(menuEntry) },
      { withoutRole: true },
    ),
    // The menu id is a text: the fixed entries and the help pages log names of their own.
    saveSession: endpoint(
      "signedIn",
      { sessionBean: Type.Object({ sessionId: Id, user: sessionOwner }), menuId: Text(50) },
      {},
    ),
    /** Pages also send how the sign-out came about. It is not read. */
    updateSession: endpoint(
      "signedIn",
      { sessionBean: Type.Object({ sessionId: Id, logouttype: Text(5), userSessionInfo: sessionOwner }) },
      {},
      { whileOwing: ["code", "password", "questions"] },
    ),
  },
  registrationWsUrl: {
    activateAccount: bareEndpoint("public", Type.String({ maxLength: 4000 }), Type.Object(wayOn), {
      ...failures,
      bareText: true,
    }),
  },
  restConfigurationWsUrl: {
    savePushNotification: endpoint(
      "signedIn",
      {
        // It is the key of an index, whose entries hold 2,700 bytes.
        deviceToken: Type.String({ maxLength: 2000, pattern: "^[ -~]*$" }),
        devicetype: Text(20),
        email: Text(),
        username: Id,
        clientid: Id,
        latitude: Text(40),
        longitude: Text(40),
        projectId: Id,
      },
      {},
    ),
  },
};
