import type { FastifyInstance } from "fastify";
import { createLocalJWKSet, createRemoteJWKSet, decodeJwt, type JWTVerifyGetKey, jwtVerify } from "jose";
import inject from "light-my-request";
import type { Config } from "../core/config";
import { isSameName } from "../core/text";
import type { LocalIdentity } from "./server";

const endpointOf = (config: Config, realm: string, name: string) =>
  `${config.deployment.issuer}realms/${encodeURIComponent(realm)}/protocol/openid-connect/${name}`;

const realmOf = (config: Config, name: string | undefined) =>
  Object.values(config.deployment.realms).find((r) => r.realm === name);

export interface TokenClaims {
  /** The account id, where the token is our own. */
  subject: string;
  loginName: string;
  /** In lower case; only where the identity server vouches for it. */
  verifiedEmail?: string;
  tokenId: string;
  /** When the password was typed, in seconds. */
  authTime: number;
  endsAt: Date;
}
export type VerifyToken = (token: string, realm: string | undefined) => Promise<TokenClaims | undefined>;

/** Reads an access token of either realm; anything forged, expired or made for others gives nothing. */
export function tokenVerifier(config: Config, local?: LocalIdentity): VerifyToken {
  const keys = new Map<string, JWTVerifyGetKey>(
    Object.values(config.deployment.realms).map(({ realm }) => [
      realm,
      local
        ? createLocalJWKSet({ keys: local.keys })
        : createRemoteJWKSet(new URL(endpointOf(config, realm, "certs"))),
    ]),
  );
  return async (token, realmName) => {
    const realm = realmOf(config, realmName);
    const key = realm && keys.get(realm.realm);
    if (!key) return undefined;
    try {
      const { payload } = await jwtVerify(token, key, {
        issuer: `${config.deployment.issuer}realms/${realm.realm}`,
        algorithms: ["RS256", "ES256", "PS256"],
        requiredClaims: ["exp", "jti", "sub", "preferred_username"],
      });
      const madeFor = payload.azp ?? payload.client_id;
      if (madeFor !== realm.clientId || payload.typ === "ID") return undefined;
      return {
        subject: String(payload.sub),
        loginName: String(payload.preferred_username),
        verifiedEmail: payload.email_verified === true ? String(payload.email).toLowerCase() : undefined,
        tokenId: `${realm.realm}:${payload.jti}`,
        authTime: Number(payload.auth_time ?? payload.iat),
        endsAt: new Date(Number(payload.exp) * 1000),
      };
    } catch {
      return undefined;
    }
  };
}

/** Whether somebody may have typed this name to be the person of a token that has just come from the identity server. */
export function isNamedIn(token: string, name: string) {
  const { preferred_username, email, email_verified } = decodeJwt(token);
  return [preferred_username, email_verified && email].some((one) => one && isSameName(String(one), name));
}

/** The tokens, or in the identity server's own words why there are none. */
export interface IdentityAnswer {
  access_token?: string;
  id_token?: string;
  refresh_token?: string;
  /** How many seconds the access token lives. */
  expires_in?: number;
  error?: string;
  error_description?: string;
}
/** Sends a form to an endpoint of a realm, with the secret that browsers never see. Throws where no answer comes. */
export type AskIdentity = (
  realm: string,
  endpoint: "token" | "logout",
  fields: Record<string, string>,
  timeoutSeconds?: number,
) => Promise<IdentityAnswer>;

export function identityClient(app: FastifyInstance, config: Config, local?: LocalIdentity): AskIdentity {
  return async (realmName, endpoint, fields, timeoutSeconds = 15) => {
    const realm = realmOf(config, realmName);
    if (!realm) return { error: "unknown_realm" };
    const url = endpointOf(config, realm.realm, endpoint);
    const secret = local?.clientSecret ?? config.identitySecret;
    const body = new URLSearchParams({
      ...fields,
      client_id: realm.clientId,
      ...(secret && { client_secret: secret }),
    }).toString();
    const headers = { "content-type": "application/x-www-form-urlencoded" };
    if (local) {
      const { pathname } = new URL(url);
      // The service's own `inject` refuses while it stops, and would fail whoever is just signing in.
      const answer = await inject(app.routing, { method: "POST", url: pathname, headers, payload: body });
      return answer.statusCode < 500 ? answer.json() : { error: `status ${answer.statusCode}` };
    }
    const signal = AbortSignal.timeout(timeoutSeconds * 1000);
    const answer = await fetch(url, { method: "POST", headers, body, signal });
    if (answer.status === 204) return {};
    // A proxy in between may answer with a page of its own.
    return answer.json().catch(() => ({ error: `status ${answer.status}` }));
  };
}
