/*
 * Checks where `routeLoginAnswer` sends a person and what it leaves in the session and local
 * stores. `leaveFor` is mocked, so the destination is read from its last call and no page is left.
 * `follow` merges a case into a user with nothing due and routes the answer by one named way. The
 * stores are emptied before each test but carry over between the `follow` calls inside one, which
 * the later tests depend on.
 */
import { beforeEach, expect, test, vi } from "vitest";
import { leaveFor } from "../../common/screen/busy";
import type { SignedInUser } from "../../common/signed-in/user";
import { local, session } from "../../common/stores";
import { hasDrafts, writeDraft } from "../../common/typed/drafts";
import { type LoginAnswer, routeLoginAnswer, type WayIn } from "./login-answer";
import { earlierEntryEdition, zoneEdition } from "./password-page/password-sign-in";

// Vitest lifts this above the imports, so `login-answer` gets the mocked `leaveFor` too; the
// module's other exports stay real.
vi.mock("../../common/screen/busy", async (original) => ({ ...(await original()), leaveFor: vi.fn() }));

const welcome = {
  userId: 7,
  clientId: 11,
  loginName: "ann",
  emailId: "ann@example.org",
  notificationMobile: "",
  stackHolderuser: true,
  isPassResetQue: "N",
  isPassResetQueSubmitted: "N",
  isSurvey: "N",
  enableSurvey: "Y",
  isOtp: "N",
  changePwd: "N",
} as SignedInUser;

const older = { forcesPasswordChange: true, asksPasswordFirst: true };
/**
 * The order of the keys is the order of the four target columns in the table below. An edition's
 * own settings are spread last and win over `older`.
 */
const ways: Record<string, Partial<WayIn>> = {
  identity: {},
  portal: { forcesPasswordChange: true, opensSurvey: true },
  login: { ...older, ...zoneEdition.way },
  index1: { ...older, ...earlierEntryEdition.way },
};

beforeEach(() => {
  session.clear();
  local.clear();
});

/** Where an answer leads, "landing" or a page. */
async function follow(way: string, user: Partial<SignedInUser>, responseCode = 100) {
  const answer = {
    responseCode,
    responseMessage: "",
    user: { ...welcome, ...user },
    session: { loginTime: null },
  };
  await routeLoginAnswer(answer as LoginAnswer, { land: () => leaveFor("landing"), ...ways[way] });
  // Calls pile up over the `follow` calls of a test, so the newest one belongs to this answer.
  return vi.mocked(leaveFor).mock.lastCall?.[0];
}

const questions = { isPassResetQue: "Y" } as const;
const change = { changePwd: "Y" } as const;
const survey = { isSurvey: "Y", isOtp: "Y" } as const;
const code = { isOtp: "Y" } as const;
const unreachable = { isOtp: "Y", emailId: null } as const;
const toQuestions = "pages/createUserQueAnswer";
const toChange = "pages/changePassAfterLogin";

// In the second row `identity` forces no password change and `portal` lets the questions go first,
// so both reach the questions; the other two set `asksPasswordFirst` and reach the password page.
// The survey row never gives "send-otp", since a due survey ends the routing before the code is
// considered, even where it is passed over.
test.each([
  ["nothing due", {}, "landing", "landing", "landing", "landing"],
  [
    "questions before all else",
    { ...questions, ...change, ...survey },
    toQuestions,
    toQuestions,
    toChange,
    "pages/changePassByLogin",
  ],
  ["questions, on every way", questions, toQuestions, toQuestions, toQuestions, toQuestions],
  ["a new password", change, "landing", toChange, toChange, "pages/changePassByLogin"],
  ["a survey, and then no code", survey, "landing", "pages/Survey", "landing", "pages/Survey"],
  ["a code", code, "send-otp", "send-otp", "send-otp", "send-otp"],
  ["a code that could reach nobody", unreachable, "landing", "landing", "landing", "landing"],
] as const)("%s", async (_case, user, ...targets) => {
  const found = [];
  // One after another, because the ways share the stores and the mock.
  for (const way of Object.keys(ways)) found.push(await follow(way, user));
  expect(found).toEqual(targets);
});

test("a forced change finds the person in the store that its page does not empty", async () => {
  expect(await follow("identity", {}, 295)).toBe(toChange);
  // Code 295 hands over before `setSessionUser` is reached, so the user is written to the local
  // store alone.
  expect(session.get("USERINFO")).toBeNull();
  expect(local.get("userForChangePassword")).toBe("ann");
  expect(local.read<SignedInUser>("USERINFO")?.userId).toBe(7);
  // Emptied so that the null at the end shows that the way with its own `passwordPage` writes no
  // local copy.
  local.clear();
  expect(await follow("index1", {}, 295)).toBe("pages/changePassByLogin");
  expect(session.get("firstUserName")).toBe("ann");
  expect(local.get("USERINFO")).toBeNull();
});

test("a number of somebody who signed in here before is not handed on", async () => {
  await follow("login", { ...code, notificationMobile: "+1 555 0100" });
  expect(session.get("notificationMobile")).toBe("+1 555 0100");
  // The same account, now with the empty number from `welcome`: the stored entry has to be
  // removed, as merely skipping the write would leave the earlier number.
  await follow("login", code);
  expect(session.get("notificationMobile")).toBeNull();
  expect(session.get("STACKHOLDERFLAG")).toBe("true");
});

test("what somebody had written when the session ran out stays for that person alone", async () => {
  session.write("USERINFO", welcome);
  writeDraft("report", "The gate");
  // User 7 wrote the draft and signs in again, so it stays; user 8 then makes
  // `forgetDraftsOfOthers` drop it.
  await follow("identity", {});
  expect(hasDrafts()).toBe(true);
  await follow("identity", { userId: 8 });
  expect(hasDrafts()).toBe(false);
});
