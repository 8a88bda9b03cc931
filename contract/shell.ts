import { Type } from "@sinclair/typebox";
import { endpoint, Flag, Id, list, nullable, Text } from "./endpoint";
import { EncodedText } from "./fields";
import { maxLength } from "./limits";

/** What a sign-in has told of somebody, and an administrator may change meanwhile. */
const standing = Type.Object({
  userTypeCode: Type.String(),
  adminFlag: Flag,
  stackHolderuser: Type.Boolean(),
  projectId: Id,
});

export const shell = {
  restAdminWsUrl: {
    loadUserDetailsById: endpoint(
      "signedIn",
      { userId: Id, languageId: Id },
      {
        user: Type.Object({
          userName: Type.String(),
          loginName: Type.String(),
          emailId: nullable(Type.String()),
          /** Whether a forgotten password can be mailed to it. */
          isEmailProved: Type.Boolean(),
          /** Whether the service itself holds a password, which a new address needs. */
          hasPassword: Type.Boolean(),
          notificationMobile: nullable(Type.String()),
          poiimagepath: nullable(Type.String()),
        }),
      },
    ),
    /** Replaces all screen texts of a language. */
    saveLanguageLabel: endpoint(
      "operator",
      { languageId: Id, labelO: Type.Record(Type.String(), Type.Unknown(), { minProperties: 1 }) },
      {},
    ),
    /** `target` is a language code such as "en". */
    translateText: endpoint(
      "signedIn",
      { text: Text(10_000), target: Type.String({ pattern: "^[a-z]{2,3}(-[A-Za-z]{2,4})?$" }) },
      { translated: Type.String(), source: Type.String() },
    ),
    /** Texts of the pages that ask for them by short names of their own. */
    langLabelRequest: endpoint(
      "signedIn",
      { userId: Id, projectId: Id, clientId: Id, langId: Id },
      { labelList: list(Type.Object({ label: Type.String(), aliasName: nullable(Type.String()) })) },
    ),
  },
  restVoxtrelWorkListWsUrl: {
    /** The message is encoded as a URI component. */
    saveFeedbackMessage: endpoint(
      "signedIn",
      { projectId: Id, userId: Id, clientId: Id, feedbackMessage: EncodedText(maxLength.message) },
      {},
    ),
  },
  restConfigurationWsUrl: {
    /** No push service is used, so pages poll for what waits for the caller, oldest first. Each session gets each once. */
    takePushMessages: endpoint("signedIn", {}, { messages: list(Type.String()), standing }),
  },
};
