/*
 * Checks how the start of the older registration form fills the tab's store. A tab without service
 * addresses gets ones built from the deployment's root URL, a tab that has them keeps them, and
 * both take their language from the browser's store. The outcome depends on what the two stores
 * already hold, so they are emptied before each test.
 */
import { beforeEach, expect, test } from "vitest";
import type { Deployment } from "../../../../contract/deployment";
import { local, session } from "../../../common/stores";
import { startEarlierEdition } from "./earlier-start";

const deployment = { rootUrl: "https://example.org/" } as Deployment;

beforeEach(() => {
  session.clear();
  local.clear();
});

test("a fresh tab gets the services' earlier addresses, and none for registrations", () => {
  // The stored word "null" counts as no choice, so the language ends up as 1.
  local.set("selectedLanguageId", "null");
  startEarlierEdition(deployment);
  expect(session.get("restWsUrl")).toBe("https://example.org/Voxtrelws/services/restapi/");
  expect(session.get("restAdminWsUrl")).toBe(
    "https://example.org/Voxtrelws/services/restapi/Administration/",
  );
  expect(session.get("langugaePageCalling")).toBe("https://example.org/VoxtrelApp/messages/");
  expect(session.get("registrationWsUrl")).toBeNull();
  expect(session.get("sessionLanguageId")).toBe("1");
  expect(local.get("selectedMobileIcon")).toBe("img/iphone_en.png");
});

test("a tab with settings goes on with them and takes the browser's language", () => {
  session.set("restWsUrl", "https://example.org/now/");
  session.set("restAdminWsUrl", "https://example.org/now/Administration/");
  local.set("selectedLanguageId", 14);
  startEarlierEdition(deployment);
  expect(session.get("restAdminWsUrl")).toBe("https://example.org/now/Administration/");
  expect(session.get("sessionLanguageId")).toBe("14");
});
