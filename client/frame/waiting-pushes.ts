import { accepted, callRestWebService } from "../common/request";

const everySeconds = 20;

/** Polls the service's outbox while the page is visible: no push service is used. */
export function followPushes(show: (messages: string[]) => void) {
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
    if (answer && accepted(answer) && answer.messages.length > 0) show(answer.messages);
    // Stop on an expired session; retry after a network failure.
    if (answer?.responseCode === 401) clearInterval(timer);
  };
  const timer = setInterval(ask, everySeconds * 1000);
  document.addEventListener("visibilitychange", ask);
  void ask();
}
