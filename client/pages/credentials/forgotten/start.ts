import { topPage } from "../../../common/navigation/top-page";
import { leaveFor } from "../../../common/screen/busy";
import { session } from "../../../common/stores";

const startKey = "recovery";

/** Opens the page for a forgotten password, which mails a code for this name at once. */
export function openRecovery(name: string) {
  session.set(startKey, name);
  leaveFor(topPage("pages/forgot_password"));
}

/** Read it before the page empties the session store. */
export const recoveryStart = () => session.get(startKey);
