import { useEffect, useRef } from "react";
import { isBusy } from "../screen/busy";
import { accepted, callRestWebService } from "./";
import { askWhileVisible } from "./while-visible";

/**
 * Calls `load` when an open concern has changed since its page was loaded: `shown` is the version there, and undefined
 * while it is being loaded.
 */
export function useNews(voxtrelId: number | undefined, shown: number | undefined, load: () => void) {
  const latest = useRef({ shown, load });
  latest.current = { shown, load };
  useEffect(() => {
    if (!voxtrelId) return;
    const ask = () =>
      callRestWebService(
        "restVoxtrelWorkListWsUrl",
        "loadVoxtrelVersion",
        { voxtrelId },
        { onLoss: "silent" },
      );
    return askWhileVisible(async () => {
      const answer = await ask().catch(() => undefined);
      const { shown, load } = latest.current;
      // What this page saves itself is no news to it.
      if (!answer || !accepted(answer) || shown === undefined || isBusy()) return;
      if (answer.version > shown) load();
    });
  }, [voxtrelId]);
}
