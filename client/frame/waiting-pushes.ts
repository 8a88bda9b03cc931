import type { PushMessage } from "../common/phone";
import { accepted, callRestWebService } from "../common/request";

const everySeconds = 20;

/** Polls the service's outbox while the page is visible: no push service is used. */
export function followPushes(show: (push: PushMessage) => void) {
  let isAsking = false;
  const ask = async () => {
    if (document.hidden || isAsking) return;
    isAsking = true;
    const request = callRestWebService(
      "restConfigurationWsUrl",
      "takePushMessages",
      {},
      { onLoss: "silent" },
    );
    const answer = await request.catch(() => undefined);
    isAsking = false;
    if (answer && accepted(answer)) for (const alert of answer.messages) show({ alert });
    // Stop on an expired session; retry after a network failure.
    if (answer?.responseCode === 401) clearInterval(timer);
  };
  const timer = setInterval(ask, everySeconds * 1000);
  document.addEventListener("visibilitychange", ask);
  void ask();
}
