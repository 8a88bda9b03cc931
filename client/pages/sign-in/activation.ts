import { makeAPICall } from "../../common/request";
import { serviceAddress } from "../../common/settings";
import { local } from "../../common/stores";

/** Whether it worked; nothing where the service did not answer. */
export async function activateAccount(token: string): Promise<boolean | undefined> {
  const address = serviceAddress("registrationWsUrl", "activateAccount");
  const answer = await makeAPICall<{ responseCode?: unknown }>(address, token).catch(() => undefined);
  // The number, not the text "100": so the activation has always answered.
  const isActive = answer && (answer.responseCode === 100 || local.get("activatedLink") === token);
  if (isActive) local.set("activatedLink", token);
  // The link works once: a reload must not say that it is invalid.
  if (isActive) history.replaceState(history.state, "", location.href.replace(/[?&]verify=.*$/s, ""));
  return isActive;
}
