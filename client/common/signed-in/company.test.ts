/*
 * Checks which company a sign-in puts the tab on: the session store's choice goes before the local
 * store's, and either counts only for its own user. Each test starts with user 7 on company 22 in
 * both stores.
 */
import { beforeEach, expect, test } from "vitest";
import { local, session } from "../stores";
import { clearButDrafts } from "../typed/drafts";
import { noteSignIn } from "./across-tabs";
import { chooseCompany, enterCompany } from "./company";
import { forgetSession } from "./user";

const companies = [21, 22, 23].map((projectId) => ({ projectId, projectName: `Site ${projectId}` }));

function signIn(userId: number, own = companies) {
  session.write("USERINFO", { userId });
  noteSignIn({ userId, sessionId: 1 });
  enterCompany(own);
  return session.get("sessionProjectId");
}

beforeEach(() => {
  session.clear();
  local.clear();
  signIn(7);
  chooseCompany("22");
});

test.each([
  ["the same tab after a lost session", clearButDrafts, 7, "22"],
  ["a new tab", session.clear, 7, "22"],
  ["somebody else after a lost session", clearButDrafts, 8, "21"],
  ["somebody else in a new tab", session.clear, 8, "21"],
])("%s", (_case, empty, userId, company) => {
  empty();
  expect(signIn(userId)).toBe(company);
  // With the session store empty, only the local choice is left: still 22 for user 7, but gone
  // once user 8 has signed in, which gives 21.
  session.clear();
  expect(signIn(7)).toBe(company);
});

test("after a sign-out, and without the chosen company, the first one counts", () => {
  clearButDrafts();
  expect(signIn(7, companies.slice(2))).toBe("23");
  session.clear();
  // `enterCompany` wrote 23 to the session store only, so the local store holds 22 until here.
  forgetSession();
  expect(signIn(7)).toBe("21");
});

test("what was typed for one company stays there, though another tab has chosen the next", () => {
  local.write("company", { userId: 7, projectId: "23" });
  clearButDrafts();
  expect(signIn(7)).toBe("22");
});
