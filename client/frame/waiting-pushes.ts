import { accepted, callRestWebService, reasonOf } from "../common/request";
import { askWhileVisible } from "../common/request/while-visible";
import { showLostSession } from "../common/screen/dialogs";
import { compareStanding } from "../common/signed-in/outdated";

/** Whoever types would write into the dialog of a push, and close it unread. */
const pauseAfterInput = 10_000;

/**
 * Polls the service's outbox while the page is visible: no push service is used. It is the first to meet a lost session, and
 * goes on, since somebody may sign in again in another window.
 */
export function followPushes(show: (messages: string[]) => void) {
  let typedAt = Number.NEGATIVE_INFINITY;
  addEventListener("input", () => (typedAt = performance.now()), { capture: true });
  askWhileVisible(async () => {
    if (performance.now() - typedAt < pauseAfterInput) return;
    const request = callRestWebService(
      "restConfigurationWsUrl",
      "takePushMessages",
      {},
      { onLoss: "silent" },
    );
    const answer = await request.catch(() => undefined);
    if (!answer) return;
    if (accepted(answer)) {
      compareStanding(answer.standing);
      if (answer.messages.length > 0) show(answer.messages);
    }
    if (Number(answer.responseCode) === 401) void showLostSession("stay", reasonOf(answer));
  });
}
