import { Type } from "@sinclair/typebox";
import { endpoint, FileContent, formEndpoint, Id, limitedAs, list, maybe, Text } from "./endpoint";

const Name = Text(200);
const languageId = maybe(Id);
const newPassword = { newPassword: Text(), confirmPassword: Text() };
const login = { loginName: Name, oldPassword: Text() };

export const questionAnswerList = Type.Object({
  questionId1: Id,
  answer1: Text(),
  questionId2: Id,
  answer2: Text(),
});

const questions = {
  getSecurityQuestionDto: list(Type.Object({ questionId: Id, questionCode: Type.String() })),
  /** JSON text: each question's code with its wording. */
  secQuestionLabels: Type.String(),
};

/**
 * `emailId` is an address, with or without an account, or a login name. The code goes to the account's address on record, or
 * with `isAddress` to this very one.
 */
const codeRequest = {
  emailId: Name,
  isAddress: maybe(Type.Boolean()),
  languageId,
};
/** `isProved`: this browser has shown already that the mailbox is its person's, and needs no further code. */
const sentCode = {
  otpDetails: Type.Object({
    flag: Type.Boolean(),
    transactionId: maybe(Type.String()),
    isProved: maybe(Type.Boolean()),
  }),
};

/** Pages also send `gradeId`. It is not read: the code alone decides what somebody becomes. */
const invitee = {
  inviteCode: Name,
  loginName: Name,
  email: Name,
  firstName: Text(100),
  middleName: maybe(Text(100)),
  lastName: maybe(Text(100)),
  gender: Type.Union([Type.Literal("M"), Type.Literal("F")]),
  languageId,
};

const userTypes = list(Type.Object({ key: Type.String(), value: Type.String() }));

const { reads, signUps, failures, codes } = limitedAs;
const savesPassword = { ...failures, once: true } as const;

/** Where a password or mailbox fits several organisations, the person is asked which is meant. */
const organisations = maybe(list(Type.Object({ accountId: Id, clientId: Id, clientName: Type.String() })));

/** A refusal that names an account may offer a new password for it. */
export const wayOn = {
  mayRecover: maybe(Type.Boolean()),
  /** The mailbox to which the link went: getting a new password there asks for no other proof. */
  provedAddress: maybe(Type.String()),
  /** Where to fill in the form again, with another address. */
  signUpPage: maybe(Type.String()),
};

/** An account whose password is to be chosen by whoever has proved its mailbox. */
const openAccount = {
  accountId: maybe(Id),
  clientId: maybe(Id),
  clientName: maybe(Type.String()),
  loginName: maybe(Type.String()),
  emailId: maybe(Type.String()),
  userName: maybe(Type.String()),
  isPassResetQue: maybe(Type.String()),
  /** Reports made with the account before may stay closed. */
  mayStartAnew: maybe(Type.Boolean()),
};

export const credentials = {
  registrationWsUrl: {
    sendotpservice: endpoint("public", codeRequest, sentCode, codes),
    resendOtpService: endpoint("public", codeRequest, sentCode, codes),
    /** A right code sets the cookie that proves the mailbox. */
    validateotpservice: endpoint(
      "public",
      { emailOrPhoneNumber: Name, transactionId: Name, otp: Text(20) },
      { otpDetails: Type.Object({ flag: Type.Boolean() }) },
    ),
  },
  restAdminWsUrl: {
    /** `expStatus` is "0" valid, "1" past its date, "2" used up or "-1" invalid. */
    validateInviteCodeNew: endpoint(
      "public",
      { inviteCode: Name },
      {
        expStatus: Type.String(),
        isPassResetQue: maybe(Type.String()),
        languageId,
        userTypeCode: maybe(Type.String()),
        userTypeName: maybe(Type.String()),
      },
    ),
    /** Answers the status as its code. */
    validateInviteCode: endpoint("public", { inviteCode: Name }, {}),
    getGradesByInviteCode: endpoint(
      "public",
      { inviteCode: Name, languageId },
      { dept: userTypes, grade: userTypes },
      failures,
    ),
    /** Both answer 0 for free and -1 for taken; an address only once this browser has proved it. */
    validateLoginName: endpoint("public", { loginName: Name }, {}, reads),
    /** Of an address in use, a message that is meant for people tells the way on. */
    validateEmail: endpoint(
      "public",
      {
        email: Name,
        inviteCode: maybe(Name),
        firstName: maybe(Name),
        middleName: maybe(Text(100)),
        lastName: maybe(Name),
      },
      wayOn,
      reads,
    ),
    /** Despite their names, these two create the account. */
    changePassword: endpoint("public", { ...invitee, ...newPassword, questionAnswerList }, {}, savesPassword),
    changePasswordExcludeQuestion: endpoint("public", { ...invitee, ...newPassword }, {}, savesPassword),
    /** Here the answers travel as JSON text, or as an empty one. */
    onBoardUser: endpoint(
      "public",
      { ...invitee, ...newPassword, questionAnswerList: Text(2000) },
      {},
      savesPassword,
    ),
    /** Without a password: a link to choose it is mailed. */
    onBoardUserNew: endpoint("public", invitee, {}, signUps),

    getKBAQuestionList: endpoint("public", { languageId }, questions, reads),
    saveUserQueAnswers: endpoint(
      "signedIn",
      { userId: Id, languageId, loginName: Name, questionAnswerList },
      {},
      { whileOwing: ["questions"] },
    ),

    checkUsernameAndOldPasswordMatch: endpoint(
      "public",
      login,
      {
        validUser: Type.Boolean(),
        validPassword: Type.Boolean(),
      },
      failures,
    ),
    generatePassword: endpoint("public", login, { newPassword: Type.String() }, failures),
    changePasswordOld: endpoint(
      "public",
      {
        ...login,
        ...newPassword,
        languageId,
        questionAnswerList: maybe(Type.Union([Type.Null(), questionAnswerList])),
      },
      {},
      savesPassword,
    ),
    changeAcPwd: endpoint("signedIn", { ...login, ...newPassword, languageId }, {}),

    /**
     * The account that a mailed link names; the link proves the mailbox. With 101 it is in use, and the security answers are
     * asked first.
     */
    openInvitation: endpoint("public", { invitation: Text() }, { ...openAccount, ...wayOn }, failures),
    /** Needs the proof of the account's mailbox. Only with the mailed link, nobody is asked for the old security answers. */
    chooseFirstPassword: endpoint(
      "public",
      {
        accountId: Id,
        invitation: maybe(Text()),
        ...newPassword,
        languageId,
        questionAnswerList: maybe(Type.Union([Type.Null(), questionAnswerList])),
      },
      { loginName: maybe(Type.String()) },
      savesPassword,
    ),
    /**
     * These three need the proof of the account's mailbox. 101 asks for the security answers, 102 which organisation is
     * meant, and 103 leads to the choice of a first password.
     */
    forgotPassword: endpoint(
      "public",
      { loginName: Name, languageId, accountId: maybe(Id) },
      { organisations, ...openAccount },
    ),
    getKBAQuestionListByUserName: endpoint(
      "public",
      { loginName: Name, languageId, accountId: maybe(Id) },
      questions,
    ),
    validateForKBASecurity: endpoint(
      "public",
      {
        selectedKBAQuestionId1: Id,
        selectedKBAAnswer1: Text(),
        selectedKBAQuestionId2: Id,
        selectedKBAAnswer2: Text(),
        loginName: Name,
        accountId: maybe(Id),
      },
      { result: Type.Boolean(), password: maybe(Type.String()) },
    ),
    forgotLoginName: endpoint("public", { email: Name, languageId }, {}),

    /**
     * Changes the caller's address, number and picture. The other fields that pages send are not read. The address
     * needs the password and the proof of its mailbox: without the proof, `awaitsCode` asks for it, and only the rest
     * is stored.
     */
    updateUserDetails: formEndpoint(
      "signedIn",
      {
        userId: Id,
        emailId: Name,
        notificationMobile: Text(40),
        imageData: maybe(FileContent),
        password: maybe(Text()),
      },
      {
        userNameResult: Type.Boolean(),
        emailIdResult: Type.Boolean(),
        updateResult: Type.Boolean(),
        awaitsCode: maybe(Type.Boolean()),
        /** Where the awaited code is to be mailed. */
        mailbox: maybe(Type.String()),
      },
      { bodyLimit: 30 * 1024 * 1024, attachmentField: "imageData" },
    ),

    getAllProjectNames: endpoint(
      "public",
      { continent: Text(20) },
      { projects: list(Type.Object({ projectId: Id, projectName: Type.String(), clientId: Id })) },
      reads,
    ),
  },
  restConfigurationWsUrl: {
    registerUser: endpoint(
      "public",
      {
        clientId: Id,
        projectId: Id,
        poi: Type.Object({
          firstName: Text(100),
          middleName: Text(100),
          lastName: Text(100),
          gender: invitee.gender,
          address1: Text(),
          cellPhone: Text(40),
          email: Name,
          languageId,
          /** "null" where the list had no entries. */
          classId: Text(20),
          grade: Text(20),
          reportToStr: Text(2000),
          employeeCode: Text(100),
        }),
      },
      { poiID: Id },
      signUps,
    ),
  },
};
