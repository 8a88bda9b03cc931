import type { Envelope } from "../../../contract/endpoint";
import { session } from "../../common/stores";
import { text } from "../../common/texts/labels";

/** What leads to a new password. Relatives share mailboxes, so it names whose account that opens. */
export const recoveryLabel = ({ messageKey, messageValues: { name = "" } = {} }: Envelope) =>
  messageKey === "credentials_othersInvitation"
    ? text("credentials_iAm", "I am {name}", { name })
    : text("default_forgotpassword", "Forgot Password?");

const startKey = "recovery";

/** Lets the page for a forgotten password, when it opens next, go on with this name at once. */
export const prepareRecovery = (name = "") => session.set(startKey, name);

/** Read it before the page empties the session store. */
export const recoveryStart = () => session.get(startKey);
