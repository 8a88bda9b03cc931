/*
 * Answers the shell's calls for the own profile, labels, translations, feedback and pushes,
 * leaving the database work to the queries and the outbox. Where a handler acts for a person, it
 * takes the id from the caller; a user id in the body is at most compared with it. Failures are
 * thrown as refusals.
 */
import type { shell } from "../../contract/shell";
import { post, takePushes } from "../core/outbox";
import { notFound, notTranslated, Refusal } from "../core/refusal";
import { decodedText, flag } from "../core/text";
import { assertSamePerson } from "../requests/caller";
import type { Handlers } from "../requests/endpoints";
import { pageLabels } from "./page-labels";
import * as queries from "./queries";

export const shellHandlers: Handlers<typeof shell> = {
  restAdminWsUrl: {
    loadUserDetailsById: async ({ db, caller, body, service }) => {
      assertSamePerson(caller, body.userId);
      const user = await queries.ownDetails(db, caller.userId);
      if (!user) throw notFound();
      // With an identity service, hasPassword is false whatever ownDetails found.
      return { user: service.config.identityUrl ? { ...user, hasPassword: false } : user };
    },
    saveLanguageLabel: async ({ db, body }) => {
      const isKnown = await queries.replaceLabels(db, body.languageId, body.labelO);
      if (!isKnown) throw new Refusal(404, `There is no language ${body.languageId}.`);
      return {};
    },
    translateText: async ({ service, caller, body }) => {
      const { recognised, source, translated } = await service.translate(
        caller.userId,
        body.text,
        body.target,
      );
      if (!recognised) throw new Refusal(422, "The language of this text was not recognised.");
      // The language was recognised but a part of the result is missing, which is a different
      // refusal from the 422 above.
      if (source === undefined || translated === undefined) throw notTranslated();
      return { source, translated };
    },
    langLabelRequest: async ({ db, body }) => ({
      labelList: pageLabels(await queries.labelsOf(db, body.langId)),
    }),
  },
  restVoxtrelWorkListWsUrl: {
    saveFeedbackMessage: async ({ db, caller, body }) => {
      const message = decodedText(body.feedbackMessage);
      // Tested after decoding, so input that decodes to nothing is refused as well.
      if (!message)
        throw new Refusal(400, "Please enter feedback message.", { messageKey: "footer_validationmessage" });
      const [user, labels] = [
        await queries.ownDetails(db, caller.userId),
        await queries.labelsOf(db, caller.languageId),
      ];
      // Feedback and mail are written together: if the post fails, the feedback is rolled back
      // too. The early return still commits, and so keeps the feedback without a mail.
      await db.transaction(async (tx) => {
        await queries.saveFeedback(tx, { accountId: caller.userId, projectId: caller.projectId, message });
        // The sender chooses both the text and, in the profile, the address.
        if (!user?.emailId || !user.isEmailProved) return;
        // In the caller's language, or in English where that label is missing.
        const thanks = String(labels.footer_feedbackthankyou ?? "Thank you for your feedback!");
        const body = `${user.userName},\n\n${thanks}\n\n${message}`;
        const copy = { channel: "email", recipient: user.emailId, subject: thanks, body } as const;
        await post(tx, copy, { from: caller.clientId });
      });
      return {};
    },
  },
  restConfigurationWsUrl: {
    takePushMessages: async ({ db, caller }) => {
      const { userTypeCode, isAdmin, isStakeholder, projectId } = caller;
      const standing = {
        userTypeCode,
        adminFlag: flag(isAdmin),
        stackHolderuser: isStakeholder,
        projectId,
      };
      // Taking uses the messages up for this session: the next call returns an empty list unless
      // something new was posted. The standing goes along each time.
      return { messages: await takePushes(db, caller), standing };
    },
  },
};
