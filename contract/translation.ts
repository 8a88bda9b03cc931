import { Type } from "@sinclair/typebox";
import { endpoint, Text } from "./endpoint";

export const translation = {
  restAdminWsUrl: {
    /** `target` is a language code such as "en". */
    translateText: endpoint(
      { text: Text(10_000), target: Type.String({ pattern: "^[a-z]{2,3}(-[A-Za-z]{2,4})?$" }) },
      { translated: Type.String(), source: Type.String() },
    ),
  },
};
