/*
 * Decides what happens when somebody who is added, imported or registering matches an account that
 * may already exist. `accountFor` looks up the way in and the standing of the match in one table,
 * and the cell says whether to start a new account, go on with the old one, or build a refusal.
 * The refusals for registering tell more, as they offer a way to sign in or to get a new password.
 */
import { Refusal } from "../core/refusal";
import type { account } from "../tables/people";
import { addressOfOther, addressTaken } from "./address";
import { isUnused, type Match, type Standing } from "./matching";
import { type UserTypeCode, userTypeIds, wholeName } from "./members";

type Account = typeof account.$inferSelect;
/**
 * Leaves out the match without an account row, so the refusals below can read `account` without a
 * check.
 */
type Known = Extract<Match, { account: Account }>;

/** What somebody registers as. */
interface Wanted {
  userTypeCode: UserTypeCode;
  isStakeholder?: boolean;
}

const codeOfOther = () =>
  new Refusal(
    200,
    "Another active user has this Emp ID. If that is the same person, correct the name and address there. If not, give one of them another Emp ID.",
    { messageKey: "people_codeOfOther" },
  );

const hasChanged = () =>
  new Refusal(
    203,
    "The name or email address of this person has changed since. Enter the new one, or change the entry in the user list.",
    { messageKey: "people_changedSince" },
  );

const hasLeft = () =>
  new Refusal(
    203,
    "This person has left or has another address, and somebody else has this one by now. Enter another address, or leave this person out.",
    { messageKey: "people_addressInherited" },
  );

/**
 * Holds functions rather than refusals, so a `Refusal` is built only when it is needed.
 */
const reasons = { "former name": hasChanged, "employee code": codeOfOther, successor: hasLeft };
/**
 * A match without `by` is refused with the general `addressOfOther`.
 */
const heldByOther = ({ by }: Known) => (by ? reasons[by] : addressOfOther)();

/** These are for whoever has proved the mailbox. `mayRecover` offers a new password. */
const wayOn = (messageKey: string, message: string, more: object) =>
  new Refusal(200, message, { messageKey, ...more });

export const ownAccount = () =>
  wayOn(
    "credentials_signInOrRecover",
    "You have an account with this address. Sign in, or get a new password.",
    { mayRecover: true },
  );

/**
 * Both messages name the holder, and an account without a password must be told apart first:
 * nobody could sign in to it, so that answer offers a new password instead.
 */
export function accountOfOther({ account, person }: Pick<Known, "account" | "person">) {
  const messageValues = { name: wholeName(person) };
  // It may be the same person, by a short form or an earlier name: only she can know.
  if (isUnused(account))
    return wayOn(
      "credentials_othersInvitation",
      "This address belongs to {name}, who has no password yet. Is that you? If not, register with another address, or ask an administrator to correct that entry.",
      { messageValues, mayRecover: true },
    );
  // No `mayRecover` here, unlike above: the account is in use, and the reader may be somebody
  // else.
  return wayOn(
    "credentials_othersAccount",
    "This address belongs to the account of {name}. If that is you, sign in. If {name} has left, ask an administrator to set that account to inactive first. Otherwise, register with another address.",
    { messageValues },
  );
}

function isMember({ is, account: { userTypeId } }: Known, { userTypeCode, isStakeholder }: Wanted) {
  // Comes before the comparison of types, so a stakeholder who registers as an employee reads this
  // whatever the type. One who registers as a stakeholder again goes on to the checks below.
  if (is === "stakeholder" && !isStakeholder)
    return wayOn(
      "credentials_stakeholderAccount",
      "You have an account as a stakeholder with this address. An administrator can add you as an employee. You then keep the same account.",
      { mayRecover: true },
    );
  // Registering does not raise an account that is there. A wanted type with a greater id is
  // refused here, and an equal or smaller one ends at `ownAccount`.
  if (userTypeIds[userTypeCode] > userTypeId)
    return wayOn(
      "credentials_lowerAccount",
      "You have an account with this address. Sign in with it, and ask an administrator to give it the company and user type of your invite code.",
      { mayRecover: true },
    );
  return ownAccount();
}

/** What each way in does: "take" goes on with the account that is there, and a function refuses with the way on. */
const waysIn = {
  adding: {
    nobody: "new",
    invited: addressTaken,
    joining: "take",
    member: addressTaken,
    stakeholder: "take",
    left: "take",
    moved: hasChanged,
    other: heldByOther,
  },
  importing: {
    nobody: "new",
    invited: "take",
    joining: "take",
    member: "take",
    stakeholder: "take",
    left: "take",
    moved: hasChanged,
    other: heldByOther,
  },
  registering: {
    nobody: "new",
    invited: "take",
    joining: "take",
    member: isMember,
    stakeholder: isMember,
    left: "new",
    moved: "new",
    other: accountOfOther,
  },
} satisfies Record<string, Record<Standing, "new" | "take" | ((match: Known, wanted: Wanted) => Refusal)>>;

/** The account with which somebody goes on, nothing where a new one is due, or why neither is right. */
export function accountFor(way: keyof typeof waysIn, match: Match, wanted: Wanted = { userTypeCode: "ST" }) {
  // `wanted` matters only to `isMember`, so adding and importing can leave it out.
  const outcome = waysIn[way][match.is];
  // "new" can also meet an account that exists, as for somebody who left and registers again: that
  // account is not handed on. The test for "nobody" also assures the compiler that `match.account`
  // exists below.
  if (match.is === "nobody" || outcome === "new") return undefined;
  // A refusal is returned and not thrown, so the caller must tell it from an account and from
  // undefined.
  return outcome === "take" ? match.account : outcome(match, wanted);
}
