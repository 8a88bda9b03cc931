import type { Answer } from "../../../../contract/subjects";
import { callRestWebService } from "../../../common/request";
import { local, session } from "../../../common/stores";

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

export function decorateLanguage(language: Listed): Language {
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
  if (/^\d+$/.test(languageId) && !local.get("selectedLanguageId"))
    local.set("selectedLanguageId", languageId);
}

class NoLabels extends Error {}

/** Loads the screen texts of a language. An answer without texts is asked for once more, then it is a failure. */
export async function getLanguageLabel(languageId: string | number): Promise<void> {
  session.set("sessionLanguageId", languageId);
  for (let attempt = 0; attempt < 2; attempt++) {
    const request = { languageId: Number(languageId) };
    const { labelString } = await callRestWebService("restAdminWsUrl", "getLanguageLabel", request, {
      anonymous: true,
    });
    if (!labelString) continue;
    local.set("languageLabelList", labelString);
    return;
  }
  local.set("languageLabelList", "");
  throw new NoLabels();
}

export async function chooseLanguage({ languageId, iconName, mobileIcon }: Listed): Promise<void> {
  const former = { id: chosenLanguage(), labels: local.get("languageLabelList") ?? "" };
  await getLanguageLabel(languageId).catch((error) => {
    session.set("sessionLanguageId", former.id);
    local.set("languageLabelList", former.labels);
    throw error;
  });
  storeChoice(languageId, iconName, mobileIcon);
}

export const getLanguagesForVoxtrel = () =>
  callRestWebService("restAdminWsUrl", "languageForVoxtrel", {}, { anonymous: true });
