import { Type } from "@sinclair/typebox";
import { endpoint, Id, maybe, Text } from "./endpoint";
import { loginAnswer } from "./sign-in";

/** Where the page says a code should go. The service sends it to what it has on record. */
const destination = { emailId: maybe(Text()), notificationMobile: maybe(Text()) };

/** The ways in beside the identity server, and the one-time code that may follow any of them. */
export const waysIn = {
  restAdminWsUrl: {
    authenticate: endpoint({ loginName: Text(200), password: Text() }, loginAnswer),
    authenticateWithHcm: endpoint({ hcmToken: Text(4000) }, loginAnswer),
    findUserBySocialMediaId: endpoint(
      { socialMediaId: Text(), socialMediaType: Type.Literal("FACEBOOK"), accessToken: Text(4000) },
      loginAnswer,
    ),
    sendOTPByType: endpoint(
      {
        loginName: Text(200),
        ...destination,
        otpSendType: Type.Union([Type.Literal("email"), Type.Literal("phone")]),
        languageId: maybe(Id),
      },
      {},
      { beforeCode: true },
    ),
    // Answers 200 when the code is right; 100 is a refusal here.
    multifactorAuthenticate: endpoint({ loginName: Text(200), password: Text(50) }, {}, { beforeCode: true }),
  },
};
