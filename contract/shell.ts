import { Type } from "@sinclair/typebox";
import { endpoint, Id, list, nullable, Text } from "./endpoint";

export const shell = {
  restAdminWsUrl: {
    loadUserDetailsById: endpoint(
      { userId: Id, languageId: Id },
      {
        user: Type.Object({
          userName: Type.String(),
          loginName: Type.String(),
          emailId: nullable(Type.String()),
          notificationMobile: nullable(Type.String()),
        }),
      },
    ),
    /** Texts of the pages that ask for them by short names of their own. */
    langLabelRequest: endpoint(
      { userId: Id, projectId: Id, clientId: Id, langId: Id },
      { labelList: list(Type.Object({ label: Type.String(), aliasName: nullable(Type.String()) })) },
    ),
  },
  restConfigureTitleWsUrl: {
    confirmAndInserUserChartDetails: endpoint(
      { projectId: Id, userId: Id, clientId: Id, pageName: Text(100), projectGroupId: Id },
      { confirmDone: Type.Boolean() },
    ),
  },
  restVoxtrelWorkListWsUrl: {
    /** The message is encoded as a URI component. */
    saveFeedbackMessage: endpoint(
      { projectId: Id, userId: Id, clientId: Id, feedbackMessage: Text(45_000) },
      {},
    ),
  },
  restConfigurationWsUrl: {
    /** For browsers, which no push service reaches: what waits for the caller, oldest first. Each comes once. */
    takePushMessages: endpoint({}, { messages: list(Type.String()) }),
  },
};
