import { errors, jwtVerify } from "jose";
import type { Config } from "../core/config";

interface PortalToken {
  loginName: string;
  region: string;
  tokenId: string;
}

/** Verifies an HR portal token. It travels in a URL, so it is valid for minutes only: people may leave the portal open. */
export async function readPortalToken(
  { hrPortalKey }: Config,
  token: string,
): Promise<PortalToken | "expired" | undefined> {
  if (!hrPortalKey) return undefined;
  try {
    const { payload } = await jwtVerify(token, new TextEncoder().encode(hrPortalKey), {
      algorithms: ["HS256"],
      requiredClaims: ["sub", "jti", "exp"],
      maxTokenAge: "10 minutes",
      // The portal's clock may be ahead of this one.
      clockTolerance: "1 minute",
    });
    return {
      loginName: String(payload.sub),
      region: String(payload.region),
      tokenId: `hr-portal:${payload.jti}`,
    };
  } catch (error) {
    return error instanceof errors.JWTExpired ? "expired" : undefined;
  }
}

/** The return URL of a region's HR portal; the page appends the token. */
export function portalAddress({ deployment: { hrPortal } }: Config, region: string): string {
  const address =
    region === "emea" ? hrPortal.emea : /^americas?$/.test(region) ? hrPortal.america : hrPortal.apac;
  return `${address}${address.includes("?") ? "&" : "?"}token=`;
}

/** The address that the social network has for the owner of a token, if the token was made for this application. */
export async function socialAddress({ deployment }: Config, token: string): Promise<string | undefined> {
  const { social } = deployment;
  if (!social) return undefined;
  const ask = async (path: string): Promise<Record<string, unknown>> => {
    const url = new URL(path, social.apiUrl);
    url.searchParams.set("access_token", token);
    const answer = await fetch(url, { signal: AbortSignal.timeout(10_000) });
    return answer.ok ? ((await answer.json()) as Record<string, unknown>) : {};
  };
  const [application, profile] = await Promise.all([ask("app"), ask("me?fields=email")]);
  // A token that somebody gave to another application must not open anything here.
  if (String(application.id) !== social.appId || typeof profile.email !== "string") return undefined;
  return profile.email;
}
