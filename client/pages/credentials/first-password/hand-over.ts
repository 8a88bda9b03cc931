import type { Answer } from "../../../../contract/subjects";
import { topPage } from "../../../common/navigation/top-page";
import { leaveFor } from "../../../common/screen/busy";
import { session } from "../../../common/stores";
import { readPageState, writePageState } from "../../../common/typed/page-state";

/** Whose password the page for a forgotten one looks for at once. */
interface Start {
  name: string;
  accountId?: number;
}
const startKey = "recovery";

export function openRecovery(start: Start, open = leaveFor) {
  session.write(startKey, start);
  open(topPage("pages/forgot_password"));
}

/** Read it before the page empties the session store. */
export const recoveryStart = () => session.read<Start>(startKey);

/** An account whose password is to be chosen. */
export type Added = Pick<
  Required<Answer<"restAdminWsUrl", "openInvitation">>,
  "accountId" | "clientId" | "clientName" | "loginName" | "emailId" | "isPassResetQue"
>;
const addedKey = "addedAccount";

export function openFirstPassword(added: Added) {
  session.write(addedKey, added);
  leaveFor("createPassword");
}

/** A reload finds it again. */
export function takeAddedAccount() {
  const added = session.read<Added>(addedKey) ?? readPageState<Added>(addedKey);
  session.remove(addedKey);
  if (added) writePageState(addedKey, added);
  return added;
}
