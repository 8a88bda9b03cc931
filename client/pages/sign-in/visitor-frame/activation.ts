import { noAnswer } from "../../../common/phone/network";
import { makeAPICall } from "../../../common/request";
import { serviceAddress } from "../../../common/settings";
import { text } from "../../../common/texts/labels";

const outcomes = {
  activated: () => text("entry_activated", "Your account has been activated."),
  refused: () => text("entry_activationFailed", "Account activation link is invalid or expired."),
  unanswered: () => `${noAnswer()} ${text("network_tryAgain", "Nothing is lost. Please try again.")}`,
};
/** What has become of the activation link in the address. */
export type Activation = keyof typeof outcomes;

export const activationText = (activation: Activation) => outcomes[activation]();

export async function activateAccount(token: string): Promise<Activation> {
  const address = serviceAddress("registrationWsUrl", "activateAccount");
  const answer = await makeAPICall<{ responseCode?: unknown }>(address, token).catch(() => undefined);
  if (!answer) return "unanswered";
  // The number, not the text "100": so the activation has always answered.
  if (answer.responseCode !== 100) return "refused";
  // A reload does not tell it again.
  history.replaceState(history.state, "", location.href.replace(/[?&]verify=.*$/s, ""));
  return "activated";
}
