import type { Envelope } from "../../../contract/endpoint";
import { text } from "../../common/texts/labels";

/** What leads to a new password. Relatives share mailboxes, so it names whose account that opens. */
export const recoveryLabel = ({ messageKey, messageValues: { name = "" } = {} }: Envelope) =>
  messageKey === "credentials_othersInvitation"
    ? text("credentials_iAm", "I am {name}", { name })
    : text("default_forgotpassword", "Forgot Password?");
