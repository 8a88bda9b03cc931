import { randomBytes, randomUUID } from "node:crypto";
import type { EventEmitter } from "node:events";
import { eq } from "drizzle-orm";
import type { FastifyBaseLogger, FastifyInstance, FastifyReply, FastifyRequest } from "fastify";
import { exportJWK, generateKeyPair, type JWK } from "jose";
import Provider, { interactionPolicy, type KoaContextWithOIDC } from "oidc-provider";
import type { RealmClient } from "../../contract/deployment";
import type { Config } from "../core/config";
import type { Db } from "../core/database";
import { forLog } from "../core/for-log";
import { browserOf, rememberBrowser } from "../core/known-browsers";
import { checkPassword } from "../core/passwords";
import { account } from "../tables/people";
import { type refusals, sendForm, sendLogout } from "./form";
import { keptSecret } from "./secrets";
import { storeIn } from "./store";

/** A working day: nobody is thrown out in the middle of a report. */
const sessionSeconds = 12 * 60 * 60;

export interface LocalIdentity {
  /** The public halves. */
  keys: JWK[];
  clientSecret: string;
}

async function makeSigningKey(): Promise<JWK> {
  const { privateKey } = await generateKeyPair("RS256", { extractable: true });
  return { ...(await exportJWK(privateKey)), alg: "RS256", use: "sig", kid: randomUUID() };
}

/** The OpenID Connect server of this machine, one realm each, at the addresses that a Keycloak has. */
export async function addIdentityServer(
  app: FastifyInstance,
  config: Config,
  db: Db,
): Promise<LocalIdentity> {
  const signingKey = await keptSecret(db, "signing-key", makeSigningKey);
  const cookieKey = await keptSecret(db, "cookie-key", () => randomBytes(32).toString("base64url"));
  const clientSecret = await keptSecret(db, "client-secret", () => randomBytes(32).toString("base64url"));
  for (const realm of Object.values(config.deployment.realms))
    addRealm(app, config, db, realm, { signingKey, cookieKey, clientSecret });
  const { kty, n, e, alg, use, kid } = signingKey;
  return { keys: [{ kty, n, e, alg, use, kid }], clientSecret };
}

interface Secrets {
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

/** Whoever closed the tab has left, and somebody else may sit there now: each sign-in asks for a password. */
function askAlways() {
  const { Check, base } = interactionPolicy;
  const policy = base();
  const check = new Check("new_sign_in", "each sign-in asks", ({ oidc }) => !oidc.result?.login);
  policy.get("login")?.checks.add(check);
  return policy;
}

function createProvider(
  config: Config,
  db: Db,
  { realm, clientId }: RealmClient,
  secrets: Secrets,
  log: FastifyBaseLogger,
) {
  const issuer = `${config.publicUrl}realms/${realm}`;
  const entryPage = `${config.publicUrl}CVoxtrelApp/index`;
  const path = "/protocol/openid-connect";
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
    cookies: { keys: [secrets.cookieKey] },
    // The code goes through the service, which proves itself with the client's secret.
    pkce: { required: () => false },
    routes: {
      authorization: `${path}/auth`,
      token: `${path}/token`,
      jwks: `${path}/certs`,
      end_session: `${path}/logout`,
      userinfo: `${path}/userinfo`,
    },
    ttl: {
      AccessToken: sessionSeconds,
      IdToken: sessionSeconds,
      Session: sessionSeconds,
      Grant: sessionSeconds,
      Interaction: 3600,
      AuthorizationCode: 60,
    },
    claims: { openid: ["sub", "preferred_username"] },
    findAccount: async (_ctx, sub) => {
      const name = await loginNameOf(db, sub);
      return name ? { accountId: sub, claims: () => ({ sub, preferred_username: name }) } : undefined;
    },
    extraTokenClaims: async (_ctx, token) =>
      "accountId" in token && token.accountId
        ? { preferred_username: await loginNameOf(db, token.accountId) }
        : {},
    loadExistingGrant: grantAtOnce,
    interactions: { url: (_ctx, { uid }) => `${issuer}/sign-in/${uid}`, policy: askAlways() },
    features: {
      devInteractions: { enabled: false },
      rpInitiatedLogout: {
        enabled: true,
        logoutSource: (ctx, form) => sendRaw(ctx, () => sendLogout(ctx.res, form)),
        postLogoutSuccessSource: (ctx) => ctx.redirect(entryPage),
      },
      resourceIndicators: {
        enabled: true,
        defaultResource: () => config.publicUrl,
        useGrantedResource: () => true,
        // Pages read the name out of the token, so it must be a readable one.
        getResourceServerInfo: () => ({
          scope: "openid",
          accessTokenFormat: "jwt",
          accessTokenTTL: sessionSeconds,
        }),
      },
    },
    renderError: (ctx, out, error) => {
      if (out.error === "server_error") return tellBreakdown(ctx);
      log.warn({ realm, reason: out.error_description ?? error.message }, "A sign-in could not go on");
      ctx.redirect(entryPage);
    },
  });
  provider.proxy = true;
  // Without these two the library writes the error as it is, with the session that it was about to save.
  const note = (error: Error, ctx?: KoaContextWithOIDC) =>
    log.error({ reqId: ctx?.get(requestId), realm, err: forLog(error) }, "The identity server broke down");
  (provider as EventEmitter).on("error", note);
  provider.on("server_error", (ctx, error) => note(error, ctx));
  // Pages know a return from here by this value beside the code.
  provider.on("authorization.success", (_ctx, out) =>
    Object.assign(out ?? {}, { session_state: randomUUID() }),
  );
  return provider;
}

/** Tells the server's requests apart in the log. Whatever a browser sends under this name is replaced. */
const requestId = "x-request-id";

function tellBreakdown(ctx: KoaContextWithOIDC) {
  ctx.type = "text";
  ctx.body = `Something went wrong on our side. Reference: ${ctx.get(requestId)}`;
}

function sendRaw(ctx: KoaContextWithOIDC, write: () => void) {
  ctx.respond = false;
  write();
}

/** Both realms serve this one application: nobody is asked for consent to it. */
async function grantAtOnce(ctx: KoaContextWithOIDC) {
  const { client, session, provider } = ctx.oidc;
  if (!client || !session?.accountId) return undefined;
  const known = session.grantIdFor(client.clientId);
  const found = known && (await provider.Grant.find(known));
  if (found && found.accountId === session.accountId) return found;
  const grant = new provider.Grant({ clientId: client.clientId, accountId: session.accountId });
  grant.addOIDCScope("openid");
  const resource = ctx.oidc.params?.resource;
  if (typeof resource === "string") grant.addResourceScope(resource, "openid");
  await grant.save();
  return grant;
}

function addRealm(app: FastifyInstance, config: Config, db: Db, realm: RealmClient, secrets: Secrets) {
  const provider = createProvider(config, db, realm, secrets, app.log);
  const answer = provider.callback();
  const mount = `/realms/${realm.realm}`;
  const publicAddress = new URL(config.publicUrl);

  /** The server builds its addresses from the request: it shall see the public one. */
  const asPublic = ({ raw, id }: FastifyRequest) => {
    raw.headers[requestId] = id;
    raw.headers.host = publicAddress.host;
    raw.headers["x-forwarded-host"] = publicAddress.host;
    raw.headers["x-forwarded-proto"] = publicAddress.protocol.slice(0, -1);
    return raw;
  };

  app.addHook("onRequest", async (request, reply) => {
    if (!request.url.startsWith(`${mount}/`) || request.url.startsWith(`${mount}/sign-in/`)) return;
    reply.hijack();
    const raw = asPublic(request) as typeof request.raw & { originalUrl?: string };
    raw.originalUrl = raw.url;
    raw.url = raw.url?.slice(mount.length);
    await answer(raw, reply.raw);
  });

  const show = async (
    request: FastifyRequest,
    reply: FastifyReply,
    username?: string,
    refused?: keyof typeof refusals,
  ) => {
    const { params } = await provider.interactionDetails(asPublic(request), reply.raw);
    reply.hijack();
    sendForm(reply.raw, {
      action: request.url,
      username: username ?? String(params.login_hint ?? ""),
      refused,
      backTo: `${config.publicUrl}CVoxtrelApp/index`,
    });
  };
  /** The attempt has run out, or its page was opened by hand. */
  const startAgain = (reply: FastifyReply) => reply.redirect(`${config.publicUrl}CVoxtrelApp/index`, 303);

  app.register(async (form) => {
    form.addContentTypeParser(
      "application/x-www-form-urlencoded",
      { parseAs: "string", bodyLimit: 10_000 },
      (_request, body, done) => done(null, Object.fromEntries(new URLSearchParams(String(body)))),
    );
    form.get(`${mount}/sign-in/:uid`, (request, reply) =>
      show(request, reply).catch(() => startAgain(reply)),
    );
    form.post<{ Body: { username?: string; password?: string } }>(
      `${mount}/sign-in/:uid`,
      async (request, reply) => {
        const interaction = await provider
          .interactionDetails(asPublic(request), reply.raw)
          .catch(() => undefined);
        if (!interaction) return startAgain(reply);
        const { username = "", password = "" } = request.body ?? {};
        const checked = await checkPassword(db, username, password, browserOf(request));
        if (checked.outcome !== "right") return show(request, reply, username, checked.outcome);
        await rememberBrowser(db, config, request, reply, checked.accountId);
        const result = { login: { accountId: String(checked.accountId), remember: false } };
        return reply.redirect(await provider.interactionResult(request.raw, reply.raw, result), 303);
      },
    );
  });
}
