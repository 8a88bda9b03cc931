import type { Deployment } from "../../../contract/deployment";
import { keepEarlierSettings } from "../../common/settings";
import { session } from "../../common/stores";
import { chosenLanguage, getLanguageLabel } from "./languages";

/** The start of the older registration form. A tab that has its settings keeps them; nothing is emptied. */
export function startEarlierEdition({ rootUrl }: Deployment) {
  const languageId = chosenLanguage("iphone_en.png");
  if (!session.get("restWsUrl")) keepEarlierSettings(rootUrl);
  session.set("sessionLanguageId", languageId);
}

/** Loads the texts of the chosen language for that form. */
export const attachLabels = () => getLanguageLabel(chosenLanguage("iphone_en.png"));
