import { severalOrganisations } from "../../../../contract/code-step";
import type { Request } from "../../../../contract/subjects";
import { leaveFor, whileBusy } from "../../../common/screen/busy";
import { local, session } from "../../../common/stores";
import {
  askService,
  type LoginAnswer,
  resumeSignIn,
  routeLoginAnswer,
  showLoginResult,
  type WayIn,
} from "../login-answer";
import { getLanguageLabel } from "../visitor-frame/languages";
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

async function speakLanguageOf({ languageId }: NonNullable<LoginAnswer["user"]>) {
  await getLanguageLabel(languageId);
  local.set("selectedLanguageId", languageId);
}

type Login = Request<"restAdminWsUrl", "authenticate">;

const send = (login: Login) => whileBusy(() => askService("authenticate", login));

/** Signs in without the identity server. True when the person is on the way in. */
export async function authenticate(
  edition: PasswordEdition,
  loginName: string,
  password: string,
  languageId: string,
): Promise<boolean> {
  const answer = await send({ loginName, password });
  if (!answer) return false;
  if (Number(answer.responseCode) !== severalOrganisations)
    return goOn(edition, loginName, languageId, answer);
  const chosen = await askOrganisation(answer.organisations);
  const opened = chosen && (await send({ loginName, password, clientId: chosen.clientId }));
  return opened ? goOn(edition, loginName, languageId, opened) : false;
}

const goOn = (
  { way, speaksAccountLanguage }: PasswordEdition,
  loginName: string,
  languageId: string,
  answer: LoginAnswer,
) =>
  whileBusy(async () => {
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

/** For whoever has just chosen this password, on a page in the folder of the inner pages. False, without a word, where it opens nothing. */
export async function signInAtOnce(login: Login): Promise<boolean> {
  const answer = await send(login);
  if (!answer?.user) return false;
  await resumeSignIn({ ...answer, user: answer.user });
  return true;
}
