import { leaveFor, whileBusy } from "../../common/busy";
import { local, session } from "../../common/stores";
import { getLanguageLabel } from "./languages";
import { askService, type LoginAnswer, routeLoginAnswer, showLoginResult, type WayIn } from "./login-answer";

/** Where the two older pages with user name and password differ. */
export interface PasswordEdition {
  way: Pick<WayIn, "opensSurvey" | "passwordPage" | "refused" | "announcesExpiry">;
  /** Goes on in the language of the person's account. */
  speaksAccountLanguage?: boolean;
}

export const zoneEdition: PasswordEdition = { way: { announcesExpiry: true } };

/** The page `index1` shows refusals in the service's own words, but for those of the directory. */
export const earlierEntryEdition: PasswordEdition = {
  speaksAccountLanguage: true,
  way: {
    opensSurvey: true,
    passwordPage: "pages/changePassByLogin",
    refused({ responseCode, responseMessage }) {
      if ([295, 1003].includes(Number(responseCode))) return false;
      void showLoginResult({ responseCode: 0, responseMessage });
      return true;
    },
  },
};

async function speakLanguageOf({ languageId }: NonNullable<LoginAnswer["user"]>) {
  await getLanguageLabel(languageId);
  local.set("selectedLanguageId", languageId);
}

/** Signs in without the identity server. True when the person is on the way in. */
export function authenticate(
  { way, speaksAccountLanguage }: PasswordEdition,
  loginName: string,
  password: string,
  languageId: string,
): Promise<boolean> {
  return whileBusy(async () => {
    const answer = await askService("authenticate", { loginName, password });
    if (!answer) return false;
    const { user } = answer;
    if (user && speaksAccountLanguage) {
      await speakLanguageOf(user).catch(() => {});
      session.set("passwordExpire", Number(answer.responseCode) === 295 ? "Y" : "N");
    }
    await routeLoginAnswer(answer, {
      ...way,
      loginName,
      languageId: user && speaksAccountLanguage ? String(user.languageId) : languageId,
      open: leaveFor,
      land: () => leaveFor("pages/landing"),
      forcesPasswordChange: true,
      asksPasswordFirst: true,
      isOlder: true,
    });
    return Number(answer.responseCode) === 100;
  });
}
