import { textParameter } from "../../../common/navigation/address";
import type { RealmProfile } from "../../../common/settings";
import { phoneStatePrefix, realmAddress } from "../../../common/signed-in/realms";
import { session } from "../../../common/stores";
import { text } from "../../../common/texts/labels";
import { attemptKey } from "../../../common/typed/drafts";

/**
 * In that window the entry page only says that the identity server is done. The application does not learn the address
 * of the first page that has loaded there, so this one then loads once more. True when this is that window.
 */
export function returnToApplication(): boolean {
  if (!textParameter("state")?.startsWith(phoneStatePrefix)) return false;
  const loadAgain = () => setTimeout(() => location.replace(`${location.href}&again=1`), 100);
  if (!textParameter("again")) window.addEventListener("load", loadAgain);
  return true;
}

/** Belongs to its tab: others may be at a sign-in, too, and a sign-out there does not end it. */
export interface Attempt {
  realm: string;
  /** What was typed on the entry page. */
  loginName?: string;
  /** The identity server was only asked whether it still knows somebody. */
  isSilent?: boolean;
  /** Of the HR portal that has started it. */
  region?: string;
}
type Started = Attempt & { state: string };

/** Gives the OAuth `state`, by which a return is known to belong to this attempt. */
function startAttempt(attempt: Attempt, isPhone = false): string {
  const bytes = crypto.getRandomValues(new Uint8Array(16));
  const state =
    (isPhone ? phoneStatePrefix : "") +
    Array.from(bytes, (byte) => byte.toString(16).padStart(2, "0")).join("");
  session.write(attemptKey, { ...attempt, state } satisfies Started);
  return state;
}

/** The sign-in of this tab that ends now. Its code may be used only where the `state` has come back with it. */
export function takeAttempt(state: string | undefined) {
  const attempt = session.read<Started>(attemptKey);
  session.remove(attemptKey);
  return attempt && { ...attempt, isExpected: state === attempt.state };
}

/** The address of a realm's sign-in page. A silent attempt returns at once, also where nobody is signed in there. */
export function authorizationAddress(
  profile: RealmProfile,
  loginName: string,
  { isPhone = false, isSilent = false },
): string {
  const query = Object.entries({
    client_id: profile.clientId,
    redirect_uri: profile.ApplicationUrl,
    response_type: "code",
    response_mode: "query",
    scope: "openid",
    login_hint: loginName,
    // An open session there may be that of somebody else who uses this device.
    prompt: isSilent ? "none" : "login",
    state: startAttempt({ realm: profile.realm, loginName, isSilent }, isPhone),
    // The window over the phone application knows no choice of a language.
    ui_locales: text("lang_meta", "en"),
  });
  return `${realmAddress(profile, "auth")}?${query.map(([key, value]) => `${key}=${encodeURIComponent(value)}`).join("&")}`;
}

/** The authorization URL of a sign-in that the HR portal starts. */
export const portalAuthorizationAddress = (profile: RealmProfile, region: string) =>
  `${realmAddress(profile, "auth")}?response_type=code&client_id=${profile.clientId}&scope=openid&redirect_uri=${profile.ApplicationUrl}&state=${startAttempt({ realm: profile.realm, region })}`;
