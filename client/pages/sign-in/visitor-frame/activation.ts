import type { Envelope } from "../../../../contract/endpoint";
import { noAnswer } from "../../../common/phone/network";
import { makeAPICall, reasonOf } from "../../../common/request";
import { element } from "../../../common/screen/element";
import { serviceAddress } from "../../../common/settings";
import { text } from "../../../common/texts/labels";
import { prepareRecovery, recoveryLabel } from "../recovery";

type WayOn = Envelope & { signUpPage?: string; mayRecover?: boolean; provedAddress?: string };

/** What has become of the activation link in the address. */
export interface Activation {
  isDone: boolean;
  says(): string;
  /** Where to register with another address. */
  signUpPage?: string;
  /** With the link to a new password, where that helps. */
  tellIn(status: HTMLElement): void;
}

export async function activateAccount(token: string): Promise<Activation> {
  const address = serviceAddress("registrationWsUrl", "activateAccount");
  const answer = await makeAPICall<WayOn>(address, token).catch(() => undefined);
  // The number, not the text "100": so the activation has always answered.
  const isDone = answer?.responseCode === 100;
  // A reload does not tell it again.
  if (isDone) history.replaceState(history.state, "", location.href.replace(/[?&]verify=.*$/s, ""));
  const says = () => {
    if (!answer) return `${noAnswer()} ${text("network_tryAgain", "Nothing is lost. Please try again.")}`;
    if (isDone) return text("entry_activated", "Your account has been activated.");
    return (
      reasonOf(answer) || text("entry_activationFailed", "Account activation link is invalid or expired.")
    );
  };
  function tellIn(status: HTMLElement) {
    status.textContent = says();
    if (answer?.mayRecover) {
      const onclick = () => prepareRecovery(answer.provedAddress);
      const textContent = recoveryLabel(answer);
      status.append(" ", element("a", { href: "pages/forgot_password", textContent, onclick }));
    }
    status.dataset.succeeded = String(isDone);
    status.hidden = false;
  }
  return { isDone, says, signUpPage: answer?.signUpPage, tellIn };
}
