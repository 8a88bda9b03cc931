import { severalOrganisations } from "../../../../contract/code-step";
import type { Request } from "../../../../contract/subjects";
import { topPage } from "../../../common/navigation/top-page";
import { whileBusy } from "../../../common/screen/busy";
import { session } from "../../../common/stores";
import { landAfterPassword } from "../landing/landing-process";
import { askService, type LoginAnswer, routeLoginAnswer, showLoginResult, type WayIn } from "../login-answer";
import { speakLanguageOf } from "../visitor-frame/languages";
import { askOrganisation } from "./organisation-choice";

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

/** Asks which organisation is meant, where the password fits several. */
async function send(login: Request<"restAdminWsUrl", "authenticate">): Promise<LoginAnswer | undefined> {
  const answer = await whileBusy(() => askService("authenticate", login));
  if (Number(answer?.responseCode) !== severalOrganisations) return answer;
  const chosen = await askOrganisation(answer?.organisations);
  return chosen && send({ ...login, clientId: chosen.clientId });
}

/** Signs in without the identity server. True when the person is on the way in. */
export async function authenticate(
  { way, speaksAccountLanguage }: PasswordEdition,
  loginName: string,
  password: string,
): Promise<boolean> {
  const answer = await send({ loginName, password });
  if (!answer) return false;
  const { user } = answer;
  const code = Number(answer.responseCode);
  await whileBusy(async () => {
    if (user && speaksAccountLanguage) {
      await speakLanguageOf(user.languageId).catch(() => {});
      session.set("passwordExpire", code === 295 ? "Y" : "N");
    }
    await routeLoginAnswer(answer, {
      ...way,
      forcesPasswordChange: true,
      asksPasswordFirst: true,
    });
  });
  return code === 100;
}

/** For whoever has just chosen this password. False, without a word, where it opens nothing. */
export async function signInAtOnce(login: Request<"restAdminWsUrl", "authenticate">): Promise<boolean> {
  const answer = await send(login);
  const land = () => {
    // A step back would find a link that has been used.
    history.replaceState(null, "", topPage("index"));
    return landAfterPassword();
  };
  if (answer?.user) await whileBusy(() => routeLoginAnswer(answer, { land }));
  return Boolean(answer?.user);
}
