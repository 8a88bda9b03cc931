import type { Static } from "@sinclair/typebox";
import type { signedInUser as record } from "../../../contract/sign-in";
import type { Answer } from "../../../contract/subjects";
import { createSignal } from "../signal";
import { isApplication, local, session } from "../stores";
import { hasLeftElsewhere, noteSignOut } from "./across-tabs";

export type SignedInUser = Static<typeof record>;

// Browsers bring closed tabs back with their stores, at a shared computer to the next person: after half an hour, such a tab
// counts as a new one. A page that the browser itself has ended to save memory was never left.
const left = session.get("leftAt");
if (left && !isApplication && Date.now() - Number(left) > 30 * 60_000) session.remove("USERINFO");
addEventListener("pageshow", () => session.remove("leftAt"));
addEventListener("pagehide", () => session.set("leftAt", Date.now()));

/** The user of the login answer; undefined in a signed-out tab, also where the browser has restored its store. */
export const signedInUser = () => (hasLeftElsewhere() ? undefined : session.read<SignedInUser>("USERINFO"));

/** Fires just before the sign-out empties the stores. */
export const signedOut = createSignal();

/** For inner pages: the guard has made sure that somebody is signed in. */
export function currentUser(): SignedInUser {
  const user = signedInUser();
  if (!user) throw new Error("Nobody is signed in.");
  return user;
}

type LoginAnswer = Pick<
  Answer<"restAdminWsUrl", "authenticateByUsername">,
  "user" | "session" | "hcmBackUrl"
>;

/** What stays in the browser at a sign-out. It tells nothing about anybody, and other tabs may stand at the entry page. */
const lastingKeys = [
  ...["selectedLanguageId", "selectedIconPath", "selectedMobileIcon", "selectedLoginIcon"],
  ...["chosenLanguageId", "languageLabelList", "keyclockServerDetails", "mixpanelToken"],
];

/** Empties the browser's store at a sign-out. */
export function forgetSession() {
  local.remove(...local.names().filter((key) => !lastingKeys.includes(key)));
  noteSignOut();
}

/** The way back to the HR portal, for whoever came from there in this tab. */
export const portalKeys = ["hcmBackUrl", "hcmToken"];

/** Stores who has signed in. */
export function setSessionUser({ user, session: last, hcmBackUrl }: LoginAnswer) {
  session.write("USERINFO", user);
  session.write("STACKHOLDERFLAG", user?.stackHolderuser);
  session.write("USERLASTLOGIN", last);
  if (hcmBackUrl) session.write("hcmBackUrl", hcmBackUrl);
}

export const isStakeholder = () => session.get("STACKHOLDERFLAG") === "true";

/** What nearly every request of an inner page carries. */
export function requestContext() {
  const { userId, clientId } = currentUser();
  return {
    userId,
    clientId,
    projectId: session.get("sessionProjectId") ?? "-1",
    languageId: session.get("sessionLanguageId") || "1",
  };
}

export function contextAsNumbers() {
  const { clientId, userId, projectId } = requestContext();
  return { clientId, userId, projectId: Number(projectId) };
}

export function contextAsTexts() {
  const { clientId, userId, projectId } = requestContext();
  return { clientId: String(clientId), userId: String(userId), projectId };
}

export const contextWithLanguage = () => ({ ...contextAsTexts(), languageId: requestContext().languageId });

/** The organisation's own logo, where it has one. */
export function clientLogo(): string | undefined {
  const file = signedInUser()?.clientLogo;
  return file ? `${session.get("clientImageResourcePath")}clientlogo/${file}` : undefined;
}

export const isAdminUser = () => signedInUser()?.adminFlag === "Y";
export const isManagerLoggedIn = () => signedInUser()?.userTypeCode === "HM";

/** Asks for the projects that the user may work in: an administrator has all of the organisation's. */
export function ownProjectsRequest() {
  const { userId, clientId } = currentUser();
  return { userId: isAdminUser() ? -1 : userId, clientId, projectId: -1 };
}
