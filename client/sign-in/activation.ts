/*
 * Redeems an activation token at the registration service and turns the answer into a message for
 * the person.
 */
import { makeAPICall } from "../common/request";
import { serviceAddress } from "../common/settings";

export interface Activation {
  isActive: boolean;
  message: string;
}

export async function activateAccount(token: string): Promise<Activation | undefined> {
  const address = serviceAddress("registrationWsUrl", "activateAccount");
  // A failed request ends as undefined, apart from `isActive: false`: without an answer, nothing
  // can be said about the link.
  const answer = await makeAPICall<{ responseCode?: unknown }>(address, token).catch(() => undefined);
  if (!answer) return undefined;
  // The number, not the text "100": so the activation has always answered.
  if (answer.responseCode === 100) return { isActive: true, message: "Your account has been activated." };
  return { isActive: false, message: "Account activation link is invalid or expired." };
}
