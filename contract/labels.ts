import { Type } from "@sinclair/typebox";
import { endpoint, Id } from "./endpoint";

export const labels = {
  restAdminWsUrl: {
    /** Replaces all screen texts of a language. */
    saveLanguageLabel: endpoint(
      { languageId: Id, labelO: Type.Record(Type.String(), Type.Unknown(), { minProperties: 1 }) },
      {},
    ),
  },
};
