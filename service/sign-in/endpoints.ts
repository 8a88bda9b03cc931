/*
 * Answers the sign-in contract's endpoints: texts and languages, the exchange of codes and tokens
 * for a session, what a signed-in person may see, the end of a session, account activation and
 * devices. Password, portal, social and code-step sign-ins are spread in from their own modules.
 * Handlers that act for a signed-in person take the identity from caller, and ids in the body are
 * at most compared with it.
 */
import type { signIn } from "../../contract/sign-in";
import { setCookie } from "../core/cookies";
import { lostSession, Refusal } from "../core/refusal";
import { hashSecret } from "../core/secrets";
import { isSameName } from "../core/text";
import { formOfLink, openRegistration } from "../credentials/shared";
import { refuseSignIn } from "../identity/refusals";
import { isNamedIn } from "../identity/tokens";
import { assertSamePerson, bearerToken, sessionCookie } from "../requests/caller";
import type { Handlers } from "../requests/endpoints";
import { codeStepHandlers } from "./code-step";
import { directHandlers } from "./direct";
import { answerAgain, logIn } from "./login";
import { menusFor } from "./menus";
import * as queries from "./queries";
import { isRealmDomain, memberOfToken } from "./realms";

export const signInHandlers: Handlers<typeof signIn> = {
  restAdminWsUrl: {
    ...directHandlers,
    ...codeStepHandlers,
    getLanguageLabel: async ({ db, body }) => ({
      labelString: await queries.labelsAsText(db, body.languageId),
    }),
    languageForVoxtrel: async ({ db }) => ({
      languageList: (await queries.languages(db)).map(({ id, name, alias, ...images }) => ({
        languageId: id,
        languageName: name,
        aliasLanguage: alias,
        ...images,
      })),
    }),
    "is-norvale-domain": async ({ body, service }) => isRealmDomain(service.config, body.domainName),
    "get-kc-token": async ({ body, reply, log, service }) => {
      const { realm, code, applicationRedirectUrl: redirect_uri, loginName } = body;
      const fields = { grant_type: "authorization_code", code, redirect_uri };
      // A refusal by the identity server is read from the result's error fields, so the absence of
      // access_token decides further down.
      const tokens = await service.askIdentity(realm, "token", fields);
      const { access_token, id_token = "", error, error_description } = tokens;
      if (access_token && loginName && !isNamedIn(access_token, loginName)) {
        // Whoever signed in there before has left this browser.
        await service.externalSessions.leave(realm, tokens);
        // Empty tokens with an ordinary status tell this case apart from a refused code, which
        // gets status 400.
        return { access_token: "", id_token: "" };
      }
      // Reached only when the name fits or the page sent none, so another person's tokens are
      // never added.
      if (access_token !== undefined) {
        await service.externalSessions.add(realm, tokens);
        return { access_token, id_token };
      }
      log.warn({ realm, error, error_description }, "The identity server refused a code");
      // Pages read nothing but the status here.
      reply.code(400);
      return { access_token: "", id_token: "" };
    },
    authenticateByUsername: async ({ db, body, request, reply, service }) => {
      const token = bearerToken(request);
      const claims = token && (await service.verifyToken(token, request.headers.realm?.toString()));
      if (!claims) throw lostSession();
      // A valid token is not enough: it has to belong to the name that the page sent.
      if (!isSameName(claims.loginName, body.loginName)) throw refuseSignIn("wrong");
      const { config } = service;
      const { tokenId, subject, authTime, endsAt } = claims;
      // With another identity server the claims must first be matched to a member. Otherwise the
      // subject is the account's own id as text, "42" becoming 42.
      const member = config.identityUrl
        ? await memberOfToken(db, config, request.headers.realm?.toString(), claims)
        : await queries.memberBy(db, Number(subject));
      // authTime is in seconds and may have a fraction: 12.3456 becomes 12346 milliseconds. Under
      // another identity server no time of proof is passed on.
      const provedAt = config.identityUrl ? undefined : new Date(Math.round(authTime * 1000));
      // Only a hash of the token goes into the session data, along with the token's end.
      const bearer = { tokenHash: hashSecret(token), tokenEndsAt: endsAt };
      const answer = await logIn(db, config, reply, member, { tokenId, bearer, provedAt });
      // This comes after logIn, so a sign-in that it refuses by throwing leaves the stored
      // language alone.
      if (member && body.languageId) await queries.saveLanguage(db, member.account.id, body.languageId);
      return answer;
    },
    continueSession: ({ db, service, caller }) => answerAgain(db, service.config, caller),
    loadManagers: async ({ db, caller }) => ({
      managers: (await queries.modulesOf(db, caller)).map((m) => ({
        managerId: m.id,
        managerCode: m.code,
        managerName: m.name,
        iconName: m.iconName,
      })),
    }),
    // An account that is no longer found counts as no supervisor.
    isSupervisor: async ({ db, caller }) => ({
      result: (await queries.memberBy(db, caller.userId))?.account.isSupervisor ?? false,
    }),
    loadMenus: ({ db, caller, body }) => menusFor(db, caller, body.managerId),
    saveSession: async ({ db, caller, body }) => {
      // The body's user must be the caller, but its session id is ignored: the visit goes to the
      // caller's current session, so pages from an earlier sign-in keep working.
      assertSamePerson(caller, body.sessionBean.user.userId);
      await queries.logVisit(db, caller.sessionId, body.menuId);
      return {};
    },
    updateSession: async ({ db, caller, body, reply, service }) => {
      assertSamePerson(caller, body.sessionBean.userSessionInfo.userId);
      // Again the caller's own session is closed, whatever id the body holds. The cookie is
      // emptied last, so if an earlier step throws, the browser keeps it and can try again.
      await queries.closeSession(db, caller.sessionId);
      await service.externalSessions.end(caller.sessionId);
      setCookie(reply, service.config, sessionCookie, "");
      return {};
    },
  },
  registrationWsUrl: {
    // The page sends everything after "verify=", including later parameters.
    activateAccount: async (call) => {
      // From "abc&lang=en" this keeps "abc". An empty body gives an empty token.
      const [token = ""] = call.body.split("&");
      if (!(await openRegistration(call, token)))
        throw new Refusal(205, "Account activation link is invalid or expired.", {
          signUpPage: await formOfLink(call.db, token),
        });
      return {};
    },
  },
  restConfigurationWsUrl: {
    /** Where the phone is, is not stored: nobody needs to know where a reporter signs in. */
    savePushNotification: async ({ db, caller, body }) => {
      // The account is the caller's, never one named in the body.
      await queries.saveDevice(db, {
        token: body.deviceToken,
        platform: body.devicetype,
        accountId: caller.userId,
      });
      return {};
    },
  },
};
