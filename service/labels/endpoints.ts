import type { labels } from "../../contract/labels";
import type { Handlers } from "../core/endpoints";
import { isOneOfMakers } from "../core/makers";
import { notAllowed, Refusal } from "../core/refusal";
import { replaceLabels } from "./queries";

export const labelHandlers: Handlers<typeof labels> = {
  restAdminWsUrl: {
    saveLanguageLabel: async ({ db, caller, body }) => {
      // All organisations read the same texts, also what the choice to stay anonymous is called.
      if (!caller.isAdmin || !(await isOneOfMakers(db, caller.userId))) throw notAllowed();
      const isKnown = await replaceLabels(db, body.languageId, body.labelO);
      if (!isKnown) throw new Refusal(404, `There is no language ${body.languageId}.`);
      return {};
    },
  },
};
