import { makeAPICall } from "../../../common/request";
import { serviceAddress } from "../../../common/settings";

/** Whether it worked; nothing where the service did not answer. */
export async function activateAccount(token: string): Promise<boolean | undefined> {
  const address = serviceAddress("registrationWsUrl", "activateAccount");
  const answer = await makeAPICall<{ responseCode?: unknown }>(address, token).catch(() => undefined);
  // The number, not the text "100": so the activation has always answered.
  const isActive = answer && answer.responseCode === 100;
  // A reload does not tell it again.
  if (isActive) history.replaceState(history.state, "", location.href.replace(/[?&]verify=.*$/s, ""));
  return isActive;
}
