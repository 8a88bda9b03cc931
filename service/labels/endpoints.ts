import type { labels } from "../../contract/labels";
import type { Handlers } from "../core/endpoints";
import { notAllowed, Refusal } from "../core/refusal";
import { replaceLabels } from "./queries";

export const labelHandlers: Handlers<typeof labels> = {
  restAdminWsUrl: {
    saveLanguageLabel: async ({ db, caller, body }) => {
      if (!caller.isAdmin) throw notAllowed();
      const isKnown = await replaceLabels(db, body.languageId, body.labelO);
      if (!isKnown) throw new Refusal(404, `There is no language ${body.languageId}.`);
      return {};
    },
  },
};
