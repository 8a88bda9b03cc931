import { accepted, callRestWebService } from "../common/request";
import { askWhileVisible } from "../common/request/while-visible";
import { compareStanding } from "../common/signed-in/outdated";

/** Polls the service's outbox while the page is visible: no push service is used. */
export function followPushes(show: (messages: string[]) => void) {
  const stop = askWhileVisible(async () => {
    const request = callRestWebService(
      "restConfigurationWsUrl",
      "takePushMessages",
      {},
      { onLoss: "silent" },
    );
    const answer = await request.catch(() => undefined);
    if (answer && accepted(answer)) {
      compareStanding(answer.standing);
      if (answer.messages.length > 0) show(answer.messages);
    }
    // Stop on an expired session; retry after a network failure.
    if (answer?.responseCode === 401) stop();
  });
}
