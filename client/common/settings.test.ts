/*
 * Runs the settings against the session and local stores and checks what they leave there: the
 * exact number of session keys, some composed addresses and start values, and the two local
 * entries. Both stores are emptied before each test, so a key found afterwards comes from the test
 * itself or from `runSettings`.
 */
import { beforeEach, expect, test } from "vitest";
import type { Deployment } from "../../contract/deployment";
import { type RealmProfiles, runSettings } from "./settings";
import { local, session } from "./stores";

const deployment: Deployment = {
  rootUrl: "https://example.org/",
  issuer: "https://id.example.org/",
  managesElsewhere: true,
  realms: {
    norvale: { realm: "norvale", clientId: "a" },
    consumer: { realm: "norvale-consumers", clientId: "b" },
  },
  hrPortal: { apac: "https://hr/apac/", america: "https://hr/am/", emea: "https://hr/emea/" },
  zoneDirectory: "https://zones.example.org/",
  videoSite: "",
  labelServers: {},
  legal: {},
  supportWidget: { scriptUrl: "https://s/w.js", logoUrl: "https://s/w.png", integrity: "" },
  analyticsUrl: "",
  mixpanelToken: "0123456789abcdef0123456789abcdef",
};

beforeEach(() => {
  session.clear();
  local.clear();
});

test("the settings leave exactly their keys, in a tab that held somebody's session", () => {
  session.write("USERINFO", { userId: 1 });
  runSettings(deployment);
  // The count notices a key that is added or lost, since the match below ignores keys it does not
  // name.
  expect(Object.keys(sessionStorage)).toHaveLength(46);
  expect(session.get("USERINFO")).toBeNull();
  const rest = "https://example.org/ZEdevavara/services/restapi/";
  expect(Object.fromEntries(Object.entries(sessionStorage))).toMatchObject({
    restWsUrl: rest,
    restAdminWsUrl: `${rest}Administration/`,
    restVoxtrelWorkListWsUrl: `${rest}orvix/VoxtrelWorkList/`,
    clientImageResourcePath: "https://example.org/resources/images/",
    sessionLanguageId: "1",
    globToDate: "01/01/2175",
    globalteacherSelected: "-1",
  });
  expect(Object.keys(localStorage).sort()).toEqual(["keyclockServerDetails", "mixpanelToken"]);
  // Only the `norvale` profile is given the HR portal's addresses.
  expect(local.read<RealmProfiles>("keyclockServerDetails")?.consumer).not.toHaveProperty(
    "Hcm_post_logout_redirect_uri_apac",
  );
});

test("a language chosen earlier is the session's language", () => {
  // Stored as a number, it comes back as the string "7". Without this entry `runSettings` falls
  // back to "1".
  local.set("selectedLanguageId", 7);
  runSettings(deployment);
  expect(session.get("sessionLanguageId")).toBe("7");
});
