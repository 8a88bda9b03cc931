/*
 * Puts an OpenID Connect server into the Fastify app. The stored secrets are fetched first, then
 * each realm gets a provider of its own under `/realms/`. A hook hands the requests there to the
 * library, except those for the sign-in form, which ordinary routes answer. The form looks up its
 * interaction, checks a password or a sealed choice of organisation, and gives the result back to
 * the provider, which goes on to issue the code.
 */
import { randomUUID } from "node:crypto";
import type { FastifyInstance, FastifyReply, FastifyRequest } from "fastify";
import { exportJWK, generateKeyPair, type JWK } from "jose";
import type { RealmClient } from "../../contract/deployment";
import { storable } from "../core/bodies";
import { type Config, entryPageOf } from "../core/config";
import type { Db } from "../core/database";
import { logLimit, RateLimited } from "../core/rate-limit";
import { randomSecret } from "../core/secrets";
import { limitSender } from "../core/sender";
import { sendForm } from "./form";
import { type AccountChoice, checkPassword } from "./passwords";
import { createProvider, requestId, type Secrets } from "./provider";
import type { SignInFault } from "./refusals";
import { openSealed, seal, storedSecret } from "./stored-secrets";

export interface LocalIdentity {
  /** The public signing keys. */
  keys: JWK[];
  clientSecret: string;
}

/**
 * `exportJWK` can only read out a key that is extractable, and the private half has to be stored.
 */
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
  const signingKey = await storedSecret(db, "signing-key", makeSigningKey);
  const cookieKey = await storedSecret(db, "cookie-key", randomSecret);
  const clientSecret = await storedSecret(db, "client-secret", randomSecret);
  const { norvale, consumer } = config.deployment.realms;
  // Realms of the same name would register the same form routes twice, so they count as one.
  for (const realm of consumer.realm === norvale.realm ? [norvale] : [norvale, consumer])
    addRealm(app, config, db, realm, { signingKey, cookieKey, clientSecret });
  // Picked by name, so that private members such as `d` stay out of the result.
  const { kty, n, e, alg, use, kid } = signingKey;
  return { keys: [{ kty, n, e, alg, use, kid }], clientSecret };
}

/** Failures in the form count together with those of the sign-in endpoints. */
async function checkForm(
  service: { db: Db; config: Config },
  request: FastifyRequest,
  username: string,
  password: string,
) {
  const check = () => checkPassword(service.db, request, username, password);
  try {
    // Whatever is not `right` counts, `several` included.
    return await limitSender(service, request, "failures", check, ({ outcome }) => outcome !== "right");
  } catch (error) {
    // A reached limit becomes an outcome that the form can show; other errors pass through.
    if (!(error instanceof RateLimited)) throw error;
    logLimit(request, error, request.ip);
    return { outcome: "limited" } as const;
  }
}

/** The library builds its URLs from the request headers, so they are set to the public address. */
function asPublic({ publicUrl }: Config, { raw, id }: FastifyRequest) {
  const { host, protocol } = new URL(publicUrl);
  raw.headers[requestId] = id;
  raw.headers.host = host;
  raw.headers["x-forwarded-host"] = host;
  // `URL` gives the protocol with its colon: `https:` becomes `https`.
  raw.headers["x-forwarded-proto"] = protocol.slice(0, -1);
  return raw;
}

function addRealm(app: FastifyInstance, config: Config, db: Db, realm: RealmClient, secrets: Secrets) {
  const provider = createProvider(config, db, realm, secrets, app.log);
  const answer = provider.callback();
  const mount = `/realms/${realm.realm}`;

  // A hook at this stage runs before Fastify reads the body, which the library wants to read
  // itself.
  app.addHook("onRequest", async (request, reply) => {
    // The slash keeps realms apart: `/realms/norvale-consumers/x` does not start with
    // `/realms/norvale/`.
    if (!request.url.startsWith(`${mount}/`) || request.url.startsWith(`${mount}/sign-in/`)) return;
    // Each start of a sign-in stores a row. Tokens are fetched by this service itself, for everybody.
    if (request.url !== `${mount}/protocol/openid-connect/token`)
      await limitSender({ db, config }, request, "reads", async () => {});
    // Comes after the limit, since Fastify could no longer answer a refusal once the reply is
    // hijacked.
    reply.hijack();
    const raw = asPublic(config, request) as typeof request.raw & { originalUrl?: string };
    // The library's routes know nothing of the mount: `/realms/norvale/protocol/x` reaches them as
    // `/protocol/x`. From `originalUrl` it finds the prefix for the URLs it builds.
    raw.originalUrl = raw.url;
    raw.url = raw.url?.slice(mount.length);
    await answer(raw, reply.raw);
  });
  addSignInForm(app, config, db, provider, `${mount}/sign-in/:uid`);
}

function addSignInForm(
  app: FastifyInstance,
  config: Config,
  db: Db,
  provider: ReturnType<typeof createProvider>,
  url: string,
) {
  const entryPage = entryPageOf(config);
  const show = async (
    request: FastifyRequest,
    reply: FastifyReply,
    more: {
      username?: string;
      refused?: SignInFault;
      choice?: Parameters<typeof sendForm>[1]["choice"];
    } = {},
  ) => {
    // Throws when the interaction is gone. That has to happen before `hijack`, so that the caller
    // can still redirect.
    const { params } = await provider.interactionDetails(asPublic(config, request), reply.raw);
    reply.hijack();
    sendForm(reply.raw, {
      action: request.url,
      username: String(params.login_hint ?? ""),
      language: typeof params.ui_locales === "string" ? params.ui_locales : undefined,
      backTo: entryPage,
      recoverAt: `${config.publicUrl}CVoxtrelApp/pages/forgot_password`,
      ...more,
    });
  };
  /** The entry page says that a sign-in has failed. */
  const refuse = (reply: FastifyReply) => reply.redirect(`${entryPage}?error=expired`, 303);

  // A scope of its own keeps this body parser away from the app's other routes.
  app.register(async (form) => {
    form.addContentTypeParser(
      "application/x-www-form-urlencoded",
      { parseAs: "string", bodyLimit: 10_000 },
      (_request, body, done) =>
        done(null, Object.fromEntries(new URLSearchParams(storable(String(body)).replaceAll("%00", "")))),
    );
    form.get(url, (request, reply) =>
      // A step back leads here after the sign-in, and so does a bookmark.
      show(request, reply).catch(() => reply.redirect(entryPage, 303)),
    );
    form.post<{ Body: Partial<Record<"username" | "password" | "choice" | "clientId", string>> }>(
      url,
      async (request, reply) => {
        const interaction = await provider
          .interactionDetails(asPublic(config, request), reply.raw)
          .catch(() => undefined);
        if (!interaction) return refuse(reply);
        const { username = "", password = "", choice, clientId } = request.body ?? {};
        // With a choice no password is sent; the sealed value proves that it was checked.
        const checked = choice
          ? await chosenAccount(db, interaction.uid, choice, Number(clientId))
          : await checkForm({ db, config }, request, username, password);
        if (!checked) return refuse(reply);
        if (checked.outcome === "several") {
          // The `uid` ties the choice to this sign-in, so it cannot be used in another.
          const sealed = await seal(db, JSON.stringify({ ...checked, uid: interaction.uid }));
          return show(request, reply, { choice: { sealed, organisations: checked.choices } });
        }
        if (checked.outcome !== "right") return show(request, reply, { username, refused: checked.outcome });
        // Without `ts` the sign-in would date from its return, which a browser can put off.
        const ts = checked.checkedAt.getTime() / 1000;
        const result = { login: { accountId: String(checked.accountId), remember: false, ts } };
        // `asPublic` has already set the headers of `request.raw` above.
        return reply.redirect(await provider.interactionResult(request.raw, reply.raw, result), 303);
      },
    );
  });
}

/** The account in the organisation that somebody has chosen after the password. */
async function chosenAccount(db: Db, uid: string, sealed: string, clientId: number) {
  // A value that cannot be opened counts as empty and ends in `undefined` below, as a foreign
  // `uid` does.
  const opened = await openSealed(db, sealed).catch(() => "{}");
  const asked = JSON.parse(opened) as { uid?: string; choices?: AccountChoice[]; checkedAt?: string };
  // A missing `clientId` arrives as `NaN`, which equals no organisation.
  const chosen = asked.uid === uid && asked.choices?.find((one) => one.clientId === clientId);
  if (!chosen || !asked.checkedAt) return undefined;
  // JSON has turned the date into text. It is still the time of the password check, not of the
  // choice.
  return { outcome: "right", accountId: chosen.accountId, checkedAt: new Date(asked.checkedAt) } as const;
}
