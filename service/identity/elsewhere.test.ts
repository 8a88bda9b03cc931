import { createServer, type Server } from "node:http";
import type { AddressInfo } from "node:net";
import { exportJWK, generateKeyPair, type JWTPayload, SignJWT } from "jose";
import { afterAll, beforeAll, expect, test } from "vitest";
import { startTestService, type TestService } from "../testing/service";

/** An identity server of another make, at the addresses and with the claims of a Keycloak. */
let elsewhere: Server;
let issuer: string;
let service: TestService;
let sign: (claims: JWTPayload, realm?: string) => Promise<string>;
const asked: Record<string, string>[] = [];

beforeAll(async () => {
  const { privateKey, publicKey } = await generateKeyPair("RS256");
  const key = { ...(await exportJWK(publicKey)), kid: "1", alg: "RS256", use: "sig" };
  sign = (claims, realm = "norvale") =>
    new SignJWT(claims)
      .setProtectedHeader({ alg: "RS256", kid: "1" })
      .setIssuer(`${issuer}realms/${realm}`)
      .setAudience("account")
      .setExpirationTime("5m")
      .sign(privateKey);
  elsewhere = createServer(async (request, response) => {
    response.setHeader("Content-Type", "application/json");
    if (/^\/auth\/realms\/[\w-]+\/protocol\/openid-connect\/certs$/.test(request.url ?? ""))
      return response.end(JSON.stringify({ keys: [key] }));
    let body = "";
    for await (const piece of request) body += piece;
    const form = Object.fromEntries(new URLSearchParams(body));
    asked.push(form);
    if (form.code !== "good") return response.writeHead(400).end('{"error":"invalid_grant"}');
    const claims = { jti: "1", azp: "quorvane", preferred_username: "manager" };
    const access_token = await sign({ ...claims, typ: "Bearer" });
    response.end(
      JSON.stringify({ access_token, id_token: await sign({ ...claims, typ: "ID" }), session_state: "s" }),
    );
  }).listen(0, "127.0.0.1");
  await new Promise((listening) => elsewhere.once("listening", listening));
  issuer = `http://127.0.0.1:${(elsewhere.address() as AddressInfo).port}/auth/`;
  service = await startTestService({ IDENTITY_URL: issuer, IDENTITY_SECRET: "between us" });
});
afterAll(async () => {
  await service.close();
  elsewhere.close();
});

const call = async (name: string, payload: object, headers = {}) =>
  service.app.inject({
    method: "POST",
    url: `/ZEdevavara/services/restapi/Administration/${name}`,
    headers,
    payload,
  });

test("settings alone put another identity server in the place of the built-in one", async () => {
  const applicationRedirectUrl = "http://127.0.0.1:8080/CVoxtrelApp/index";
  const request = { state: "s", realm: "norvale", applicationRedirectUrl };
  expect((await call("get-kc-token", { ...request, code: "used" })).statusCode).toBe(400);
  const tokens = (await call("get-kc-token", { ...request, code: "good" })).json();
  expect(asked.at(-1)).toMatchObject({
    client_id: "quorvane",
    client_secret: "between us",
    redirect_uri: applicationRedirectUrl,
  });

  const logIn = async (token: string) =>
    (
      await call(
        "authenticateByUsername",
        { loginName: "manager" },
        { authorization: `Bearer  ${token}`, realm: "norvale" },
      )
    ).json();
  expect(await logIn(tokens.access_token)).toMatchObject({
    responseCode: 100,
    user: { loginName: "manager" },
  });
  expect(await logIn(tokens.id_token)).toMatchObject({ responseCode: 401 });
  const forAnother = await sign({ jti: "2", azp: "another-application", preferred_username: "manager" });
  expect(await logIn(forAnother)).toMatchObject({ responseCode: 401 });
  expect((await service.app.inject("/realms/norvale/protocol/openid-connect/auth")).statusCode).toBe(404);
});

test("a name taken in the realm for everybody does not open the account of one of the makers", async () => {
  const realm = "norvale-consumers";
  const enter = async (loginName: string) => {
    const claims = { jti: loginName, azp: "consumerquorvane", preferred_username: loginName };
    const authorization = `Bearer  ${await sign(claims, realm)}`;
    return (await call("authenticateByUsername", { loginName }, { authorization, realm })).json()
      .responseCode;
  };
  expect(await enter("admin")).toBe(297);
  expect(await enter("reporter.k")).toBe(100);
});
