/*
 * Runs a small OpenID Connect server on the local machine that hands out signed tokens. A request
 * is sorted by the last part of its path: keys and logout are answered directly, anything else
 * goes to grant. The returned object is shared with the request handler, so a test can set refusal
 * or read asked and open while it runs.
 */
import { createServer } from "node:http";
import type { AddressInfo } from "node:net";
import { exportJWK, generateKeyPair, type JWTPayload, SignJWT } from "jose";

type Answer = [status: number, body: object];

/** An identity server of another make, at the addresses and with the claims of a Keycloak. */
export async function startIdentityServer() {
  const { privateKey, publicKey } = await generateKeyPair("RS256");
  // The kid must equal the one in the header that sign sets, as a verifier picks the key by it.
  // Only the public half is exported.
  const key = { ...(await exportJWK(publicKey)), kid: "1", alg: "RS256", use: "sig" };
  const asked: Record<string, string>[] = [];
  /** The refresh tokens of the open sessions. */
  const open = new Set<string>();
  let count = 0;
  const server = {
    issuer: "",
    /** The forms that were sent to it. */
    asked,
    open,
    /** What it says to a refresh token. Undefined: new tokens. */
    refusal: undefined as Answer | undefined,
    sign: (claims: JWTPayload, realm = "norvale") =>
      new SignJWT({ sub: String(claims.preferred_username), ...claims })
        .setProtectedHeader({ alg: "RS256", kid: "1" })
        .setIssuer(`${server.issuer}realms/${realm}`)
        .setAudience("account")
        .setExpirationTime("5m")
        .sign(privateKey),
    close: () => void http.close(),
  };
  const invalid = (error_description: string): Answer => [400, { error: "invalid_grant", error_description }];
  const grant = async (form: Record<string, string>): Promise<Answer> => {
    // Checked before any state changes, so a refused refresh token stays in open.
    if (form.grant_type === "refresh_token" && server.refusal) return server.refusal;
    if (form.grant_type === "authorization_code" && form.code !== "good") return invalid("Code not valid");
    // Refresh tokens rotate: the one sent in is removed and a new one takes its place. A login by
    // code sends none, and the delete does nothing.
    open.delete(String(form.refresh_token));
    open.add(`refresh ${++count}`);
    const claims = { jti: String(count), azp: "quorvane", preferred_username: "manager" };
    const address = { email: "manager@norvale.example", email_verified: true };
    const tokens = {
      access_token: await server.sign({ ...claims, ...address, typ: "Bearer" }),
      id_token: await server.sign({ ...claims, typ: "ID" }),
      refresh_token: `refresh ${count}`,
    };
    return [200, { ...tokens, expires_in: 300, session_state: "s" }];
  };
  const http = createServer(async (request, response) => {
    const endpoint = /^\/auth\/realms\/[\w-]+\/protocol\/openid-connect\/(\w+)$/.exec(request.url ?? "")?.[1];
    let body = "";
    for await (const piece of request) body += piece;
    // Answered before the form is recorded, so asked holds no key requests.
    if (endpoint === "certs") return response.end(JSON.stringify({ keys: [key] }));
    const form = Object.fromEntries(new URLSearchParams(body));
    asked.push(form);
    if (endpoint === "logout") {
      open.delete(String(form.refresh_token));
      return response.writeHead(204).end();
    }
    const [status, answer] = await grant(form);
    // Port 0 lets the system choose a free one, so several servers can run side by side.
    response.writeHead(status, { "content-type": "application/json" }).end(JSON.stringify(answer));
  }).listen(0, "127.0.0.1");
  // The port is known only once the server listens, and sign needs the issuer built from it.
  await new Promise((listening) => http.once("listening", listening));
  server.issuer = `http://127.0.0.1:${(http.address() as AddressInfo).port}/auth/`;
  return server;
}
export type IdentityServer = Awaited<ReturnType<typeof startIdentityServer>>;
