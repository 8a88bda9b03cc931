import type { Deployment } from "../../../contract/deployment";
import { storeEarlierSettings } from "../../common/settings";
import { session } from "../../common/stores";
import { type LabelKey, text } from "../../common/texts/labels";
import { chosenLanguage, getLanguageLabel } from "./languages";

/** The start of the older registration form. A tab that has its settings keeps them; nothing is emptied. */
export function startEarlierEdition({ rootUrl }: Deployment) {
  const languageId = chosenLanguage("iphone_en.png");
  if (!session.get("restWsUrl")) storeEarlierSettings(rootUrl);
  session.set("sessionLanguageId", languageId);
}

/** The texts of the older sign-in screen. Its messages and links take their labels where they are used. */
const boundTexts: [id: string, key: LabelKey, attribute?: string][] = [
  ["loginWithText", "login_login"],
  ["fbSignInText", "login_fbsignintext"],
  ["txtLoginName", "login_username", "placeholder"],
  ["txtLoginName", "Logintooltip", "title"],
  ["txtPassword", "login_password", "placeholder"],
  ["rememberMeText", "login_rememberme"],
  ["btnLoginText", "login_loginbutton"],
  ["forgotPasswordText", "default_forgotpassword"],
  ["forgotUserNameText", "default_forgotusername"],
  ["languageText", "default_language"],
  ["login-text", "default_login"],
  ["register-account-link", "registerAccount"],
  ["create-account-link", "registerAccount"],
  ["langId", "lang_meta", "lang"],
  ["lblCreateAccount", "createaccount_headertitle"],
  ["copyright-text", "copyrightVoxtrel"],
];

/** A missing label leaves its element as it was. */
export function loadLanguagesLabelList() {
  for (const [id, key, attribute] of boundTexts) {
    const [target, label] = [document.getElementById(id), text(key, "")];
    if (!target || !label) continue;
    if (attribute) target.setAttribute(attribute, label);
    else target.textContent = label;
  }
}

/** Loads and binds the texts of the chosen language for that form. */
export const attachLabels = () =>
  getLanguageLabel(chosenLanguage("iphone_en.png")).then(loadLanguagesLabelList);
