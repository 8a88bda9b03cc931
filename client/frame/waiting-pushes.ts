import type { PushMessage } from "../common/phone";
import { accepted, callRestWebService } from "../common/request";

const everySeconds = 20;

/**
 * Nothing is sent through a push service: while somebody looks at the page, it fetches what waits for the person
 * in the service's outbox.
 */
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
    // The session is over. A lost exchange is only tried again.
    if (answer?.responseCode === 401) clearInterval(timer);
  };
  const timer = setInterval(ask, everySeconds * 1000);
  document.addEventListener("visibilitychange", ask);
  void ask();
}
