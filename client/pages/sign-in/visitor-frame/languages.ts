import type { Answer } from "../../../../contract/subjects";
import { setLanguageTag } from "../../../common/navigation/start-page";
import { accepted, callRestWebService } from "../../../common/request";
import { whileBusy } from "../../../common/screen/busy";
import { noteTexts } from "../../../common/signed-in/outdated";
import { local, session } from "../../../common/stores";
import { showFailedExchange, showLoginResult } from "../login-answer";

type Listed = NonNullable<Answer<"restAdminWsUrl", "languageForVoxtrel">["languageList"]>[number];
export type Language = Listed & { shortCode: string; cssClass: string };

/** The first word that a language's name contains decides its badge. */
const badges: [word: string, shortCode: string, cssClass: string][] = [
  ["ENGLISH", "EN", "eng"],
  ["JAPANESE", "JA", "japanese"],
  ["GERMAN", "DE", "german"],
  ["SWEDISH", "SV", "swedish"],
  ["DANISH", "DA", "danish"],
  ["DUTCH", "NL", "dutch"],
  ["FRENCH", "FR", "french"],
  ["NORWEGIAN", "NO", "norwegian"],
  ["SPANISH", "ES", "spanish"],
];

function decorateLanguage(language: Listed): Language {
  const name = language.languageName.toUpperCase();
  const badge = badges.find(([word]) => name.includes(word));
  const [word, shortCode = language.languageName, cssClass = "spanish"] = badge ?? [];
  return {
    ...language,
    shortCode,
    cssClass,
    aliasLanguage: word === "ENGLISH" ? "English" : language.aliasLanguage,
  };
}

const storeChoice = (languageId: string | number, icon: string, mobileIcon: string) => {
  session.set("sessionLanguageId", languageId);
  local.set("selectedLanguageId", languageId);
  local.set("selectedIconPath", `img/${icon}`);
  local.set("selectedMobileIcon", `img/${mobileIcon}`);
};

/** The language of this browser; a first start speaks English. */
export function chosenLanguage(mobileIcon = "login-bg-image.png"): string {
  const known = local.get("selectedLanguageId");
  if (known && known !== "null") return known;
  storeChoice(1, "icon_us.png", mobileIcon);
  local.set("selectedLoginIcon", "img/login-text_en.png");
  return "1";
}

/** For a mailed link: it speaks the language of its mail, unless this browser has one already. */
export function suggestLanguage(languageId = "") {
  if (!/^\d+$/.test(languageId) || local.get("selectedLanguageId")) return;
  local.set("selectedLanguageId", languageId);
  // Nobody has chosen it by hand.
  local.set("chosenLanguageId", "");
}

/**
 * Loads the screen texts of a language. An answer without texts is asked for once more. After a failure the former texts
 * stay.
 */
export async function getLanguageLabel(languageId: string | number): Promise<void> {
  for (let attempt = 0; attempt < 2; attempt++) {
    const request = { languageId: Number(languageId) };
    const { labelString } = await callRestWebService("restAdminWsUrl", "getLanguageLabel", request, {
      anonymous: true,
    });
    if (!labelString) continue;
    local.set("languageLabelList", labelString);
    noteTexts();
    return;
  }
  throw new Error(`There are no texts for the language ${languageId}.`);
}

/**
 * The language that somebody has chosen by hand in this browser, if any. The stored one may also be the English of a first start,
 * or that of an account. Earlier versions noted no choice: there, any other language than English was one.
 */
export function languageChosenHere(): string {
  const stored = local.get("selectedLanguageId") ?? "1";
  return local.get("chosenLanguageId") ?? (stored === "1" ? "" : stored);
}

/** Goes on in another language, once its texts are there. After a failure the former one stays whole. */
export async function speakLanguageOf(languageId: string | number) {
  await getLanguageLabel(languageId);
  local.set("chosenLanguageId", languageChosenHere());
  session.set("sessionLanguageId", languageId);
  local.set("selectedLanguageId", languageId);
  setLanguageTag();
}

export function loadTexts() {
  const languageId = chosenLanguage();
  session.set("sessionLanguageId", languageId);
  return getLanguageLabel(languageId).then(setLanguageTag, showFailedExchange);
}

export async function loadLanguageList(): Promise<Language[]> {
  const request = callRestWebService("restAdminWsUrl", "languageForVoxtrel", {}, { anonymous: true });
  const answer = await request.catch(showFailedExchange);
  if (answer && accepted(answer)) return answer.languageList.map(decorateLanguage);
  if (answer) void showLoginResult(answer);
  return [];
}

/** Loads the texts of another language and stores the choice; after a failure the former one stays. */
export const changeLanguage = ({ languageId, iconName, mobileIcon }: Language) =>
  whileBusy(() => getLanguageLabel(languageId)).then(() => {
    storeChoice(languageId, iconName, mobileIcon);
    local.set("chosenLanguageId", languageId);
    setLanguageTag();
  }, showFailedExchange);
