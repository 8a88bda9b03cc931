/*
 * Hands an account over to the page createPassword. The session store carries it across the change
 * of page; there it is moved into the page state and removed from the session store.
 */
import type { Answer } from "../../../../contract/subjects";
import { leaveFor } from "../../../common/screen/busy";
import { session } from "../../../common/stores";
import { readPageState, writePageState } from "../../../common/typed/page-state";

/** An account whose password is to be chosen. */
export type Added = Pick<
  Required<Answer<"restAdminWsUrl", "openInvitation">>,
  | "accountId"
  | "clientId"
  | "clientName"
  | "loginName"
  | "userName"
  | "emailId"
  | "isPassResetQue"
  | "mayStartAnew"
>;
const addedKey = "addedAccount";

export function openFirstPassword(added: Added) {
  session.write(addedKey, added);
  leaveFor("createPassword");
}

/** A reload finds it again. */
export function takeAddedAccount() {
  // A fresh handover wins over what an earlier load has kept in the page state.
  const added = session.read<Added>(addedKey) ?? readPageState<Added>(addedKey);
  session.remove(addedKey);
  if (added) writePageState(addedKey, added);
  return added;
}
