import { randomUUID } from "node:crypto";
import type { EventEmitter } from "node:events";
import { eq } from "drizzle-orm";
import type { FastifyBaseLogger } from "fastify";
import type { JWK } from "jose";
import Provider, { type Configuration, type KoaContextWithOIDC } from "oidc-provider";
import type { RealmClient } from "../../contract/deployment";
import { type Config, entryPageOf } from "../core/config";
import type { Db } from "../core/database";
import { forLog } from "../core/for-log";
import { account } from "../tables/people";
import { breakdownPage, logoutPage } from "./form";
import { storeIn } from "./store";

/** A working day, so that no session ends in the middle of a report. */
const sessionSeconds = 12 * 60 * 60;

const path = "/protocol/openid-connect";
const routes = {
  authorization: `${path}/auth`,
  token: `${path}/token`,
  jwks: `${path}/certs`,
  end_session: `${path}/logout`,
  userinfo: `${path}/userinfo`,
};
const ttl = {
  AccessToken: sessionSeconds,
  IdToken: sessionSeconds,
  Session: sessionSeconds,
  Grant: sessionSeconds,
  Interaction: sessionSeconds,
  AuthorizationCode: 60,
};

export interface Secrets {
  signingKey: JWK;
  cookieKey: string;
  clientSecret: string;
}

async function loginNameOf(db: Db, accountId: string) {
  const [found] = await db
    .select({ loginName: account.loginName })
    .from(account)
    .where(eq(account.id, Number(accountId)));
  return found?.loginName;
}

/** Tokens carry the login name beside the account id. */
const accountClaims = (db: Db): Configuration => ({
  claims: { openid: ["sub", "preferred_username"] },
  findAccount: async (_ctx, sub) => {
    const name = await loginNameOf(db, sub);
    return name ? { accountId: sub, claims: () => ({ sub, preferred_username: name }) } : undefined;
  },
  extraTokenClaims: async (ctx, token) =>
    "accountId" in token && token.accountId
      ? {
          preferred_username: await loginNameOf(db, token.accountId),
          auth_time: ctx.oidc.entities.AuthorizationCode?.authTime,
        }
      : {},
});

const features = (publicUrl: string, entryPage: string): Configuration["features"] => ({
  devInteractions: { enabled: false },
  rpInitiatedLogout: {
    enabled: true,
    logoutSource: (ctx, form) => {
      const { headers, body } = logoutPage(form);
      ctx.set(headers);
      ctx.body = body;
    },
    postLogoutSuccessSource: (ctx) => ctx.redirect(entryPage),
  },
  resourceIndicators: {
    enabled: true,
    defaultResource: () => publicUrl,
    useGrantedResource: () => true,
    // Pages read the login name from the token, so it must be a JWT.
    getResourceServerInfo: () => ({
      scope: "openid",
      accessTokenFormat: "jwt",
      accessTokenTTL: sessionSeconds,
    }),
  },
});

/** Without these listeners the library logs the raw error, including the session. */
function logErrors(provider: Provider, realm: string, log: FastifyBaseLogger) {
  const note = (error: Error, ctx?: KoaContextWithOIDC) =>
    log.error({ reqId: ctx?.get(requestId), realm, err: forLog(error) }, "The identity server broke down");
  (provider as EventEmitter).on("error", note);
  provider.on("server_error", (ctx, error) => note(error, ctx));
}

/** The OpenID Connect provider of one realm. */
export function createProvider(
  config: Config,
  db: Db,
  { realm, clientId }: RealmClient,
  secrets: Secrets,
  log: FastifyBaseLogger,
) {
  const issuer = `${config.publicUrl}realms/${realm}`;
  const entryPage = entryPageOf(config);
  const provider = new Provider(issuer, {
    adapter: storeIn(db, realm),
    clients: [
      {
        client_id: clientId,
        client_secret: secrets.clientSecret,
        redirect_uris: [entryPage],
        post_logout_redirect_uris: [entryPage],
        response_types: ["code"],
        grant_types: ["authorization_code"],
        token_endpoint_auth_method: "client_secret_post",
      },
    ],
    jwks: { keys: [secrets.signingKey as never] },
    // Only a sign-out meets the session. So each sign-in asks for the password, and none disturbs another tab's.
    cookies: { keys: [secrets.cookieKey], long: { path: new URL(issuer + routes.end_session).pathname } },
    // The code goes through the service, which proves itself with the client's secret.
    pkce: { required: () => false },
    routes,
    ttl,
    ...accountClaims(db),
    loadExistingGrant: grantWithoutConsent,
    interactions: { url: (_ctx, { uid }) => `${issuer}/sign-in/${uid}` },
    features: features(config.publicUrl, entryPage),
    renderError: (ctx, out, error) => {
      if (out.error === "server_error") return sendServerError(ctx);
      log.warn({ realm, reason: out.error_description ?? error.message }, "A sign-in could not go on");
      // After a sign-out nobody waits for anything.
      ctx.redirect(ctx.path.startsWith(routes.authorization) ? `${entryPage}?error=${out.error}` : entryPage);
    },
  });
  provider.proxy = true;
  logErrors(provider, realm, log);
  // Pages recognise a return from sign-in by `session_state`.
  provider.on("authorization.success", (_ctx, out) =>
    Object.assign(out ?? {}, { session_state: randomUUID() }),
  );
  return provider;
}

/** The header that carries the request id for the log. A browser's own value is overwritten. */
export const requestId = "x-request-id";

function sendServerError(ctx: KoaContextWithOIDC) {
  const { headers, body } = breakdownPage(ctx.req, ctx.get(requestId));
  ctx.set(headers);
  ctx.body = body;
}

/** Both realms serve this one application: nobody is asked for consent to it. */
async function grantWithoutConsent(ctx: KoaContextWithOIDC) {
  const { client, session, provider } = ctx.oidc;
  if (!client || !session?.accountId) return undefined;
  const grant = new provider.Grant({ clientId: client.clientId, accountId: session.accountId });
  grant.addOIDCScope("openid");
  const resource = ctx.oidc.params?.resource;
  if (typeof resource === "string") grant.addResourceScope(resource, "openid");
  await grant.save();
  return grant;
}
