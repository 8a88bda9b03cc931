import { Type } from "@sinclair/typebox";
import { endpoint, Id, limitedAs, list, maybe, Text } from "./endpoint";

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
 * `emailId` is an address, with or without an account, or a login name. The code goes to the account's proved address, or
 * with `isAddress` to this very one, which may be another: people change theirs, and still sign in with the old one.
 */
const codeRequest = { emailId: Name, isAddress: maybe(Type.Boolean()), languageId };
const sentCode = { otpDetails: Type.Object({ flag: Type.Boolean(), transactionId: maybe(Type.String()) }) };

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

const { reads, codes, signUps, failures } = limitedAs;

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
    /** Both answer 0 for free and -1 for taken. */
    validateLoginName: endpoint("public", { loginName: Name }, {}, reads),
    validateEmail: endpoint("public", { email: Name }, {}, reads),
    /** Despite their names, these two create the account. */
    changePassword: endpoint("public", { ...invitee, ...newPassword, questionAnswerList }, {}, signUps),
    changePasswordExcludeQuestion: endpoint("public", { ...invitee, ...newPassword }, {}, signUps),
    /** Here the answers travel as JSON text, or as an empty one. */
    onBoardUser: endpoint(
      "public",
      { ...invitee, ...newPassword, questionAnswerList: Text(2000) },
      {},
      signUps,
    ),
    /** Without a password: the first one is mailed. */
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
      failures,
    ),
    changeAcPwd: endpoint("signedIn", { ...login, ...newPassword, languageId }, {}),

    /**
     * These three need the proof of the account's mailbox. 101 asks for the security answers. `accountId` comes from the
     * link in a welcome mail.
     */
    forgotPassword: endpoint("public", { loginName: Name, languageId, accountId: maybe(Id) }, {}),
    getKBAQuestionListByUserName: endpoint("public", { loginName: Name, languageId }, questions),
    validateForKBASecurity: endpoint(
      "public",
      {
        selectedKBAQuestionId1: Id,
        selectedKBAAnswer1: Text(),
        selectedKBAQuestionId2: Id,
        selectedKBAAnswer2: Text(),
        loginName: Name,
      },
      { result: Type.Boolean(), password: maybe(Type.String()) },
    ),
    forgotLoginName: endpoint("public", { email: Name, languageId }, {}),

    /**
     * Changes the caller's address, number and picture. The other fields that pages send are not read. The address
     * needs the password and the proof of its mailbox: without the proof, `awaitsCode` asks for it, and only the rest
     * is stored.
     */
    updateUserDetails: endpoint(
      "signedIn",
      {
        userId: Id,
        emailId: Name,
        notificationMobile: Text(40),
        imageData: maybe(Type.String()),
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
