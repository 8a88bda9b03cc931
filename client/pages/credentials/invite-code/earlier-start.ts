import type { Deployment } from "../../../../contract/deployment";
import { storeEarlierSettings } from "../../../common/settings";
import { session } from "../../../common/stores";
import { chosenLanguage } from "../../sign-in/shared";

/** The start of the older registration form. A tab that has its settings goes on with them; nothing is emptied. */
export function startEarlierEdition({ rootUrl }: Deployment) {
  const languageId = chosenLanguage("iphone_en.png");
  if (!session.get("restWsUrl")) storeEarlierSettings(rootUrl);
  session.set("sessionLanguageId", languageId);
}
