import { portalKeys } from "../../common/signed-in/user";
import { local, session } from "../../common/stores";
import type { Attempt } from "./entry-page/authorization";

/** The claims of a token. The service verifies it; here it is only read. */
export function decodeJwtToken(token: string | null | undefined): Record<string, unknown> | null {
  if (!token) return null;
  try {
    const payload = token.split(".")[1] ?? "";
    const bytes = Uint8Array.from(atob(payload.replaceAll("-", "+").replaceAll("_", "/")), (sign) =>
      sign.charCodeAt(0),
    );
    return JSON.parse(new TextDecoder().decode(bytes));
  } catch (error) {
    console.log("Error decoding JWT token:", error);
    return null;
  }
}

/** True also for a token that is missing, unreadable or without an expiry. */
export function isTokenExpired(): boolean {
  const exp = decodeJwtToken(local.get("jwtToken"))?.exp;
  return typeof exp !== "number" || exp < Math.floor(Date.now() / 1000);
}

export interface Tokens {
  access_token?: string;
  id_token?: string;
}

/** After a sign-in. The realm is needed to sign out again, and the region to return to the HR portal. */
export function storeTokens({ access_token, id_token }: Tokens, { realm, region }: Attempt) {
  forgetTokens();
  local.set("jwtToken", access_token);
  local.set("kcIdToken", id_token);
  local.set("Realm", realm);
  if (region === undefined) return;
  local.set("isHcmLogin", "true");
  local.set("hcmRegion", region);
}

/** A sign-in without the identity server must not go on with an earlier person's token, nor end at the HR portal. */
export function forgetTokens() {
  local.remove("jwtToken", "kcIdToken", "Realm", "isHcmLogin", "hcmRegion");
  session.remove(...portalKeys);
}
