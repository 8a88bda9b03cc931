import { topPage } from "../../../common/navigation/top-page";
import { leaveFor } from "../../../common/screen/busy";
import { session } from "../../../common/stores";

/** Whose password the page for a forgotten one looks for at once. */
interface Start {
  name: string;
  accountId?: number;
}
const startKey = "recovery";

export function openRecovery(start: Start, how?: "replace") {
  session.write(startKey, start);
  leaveFor(topPage("pages/forgot_password"), how);
}

/** Read it before the page empties the session store. */
export const recoveryStart = () => session.read<Start>(startKey);
