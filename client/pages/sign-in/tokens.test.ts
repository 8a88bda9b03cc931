/*
 * Checks isTokenExpired against tokens placed in the local store, where it looks for them.
 */
import { expect, test } from "vitest";
import { local } from "../../common/stores";
import { isTokenExpired } from "./tokens";

const token = (claims: object) => `header.${btoa(JSON.stringify(claims))}.signature`;

// `exp` counts seconds while Date.now() gives milliseconds, hence the division; 3600 puts the
// expiry an hour ahead.
test.each([
  ["no token", "", true],
  ["no expiry", token({}), true],
  ["a past expiry", token({ exp: 1 }), true],
  ["a future expiry", token({ exp: Date.now() / 1000 + 3600 }), false],
])("isTokenExpired with %s", (_what, stored, expected) => {
  local.set("jwtToken", stored);
  expect(isTokenExpired()).toBe(expected);
});
