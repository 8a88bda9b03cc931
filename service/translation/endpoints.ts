import type { translation } from "../../contract/translation";
import type { Handlers } from "../core/endpoints";
import { Refusal } from "../core/refusal";

export const translationHandlers: Handlers<typeof translation> = {
  restAdminWsUrl: {
    translateText: async ({ service, body }) => {
      const { recognised, source, translated } = await service.translate(body.text, body.target);
      if (!recognised) throw new Refusal(422, "The language of this text was not recognised.");
      if (source === undefined || translated === undefined)
        throw new Refusal(502, "This text could not be translated.");
      return { source, translated };
    },
  },
};
