/*
 * Polls the number of entries by others while the page is visible, and reloads the conversation
 * when it exceeds the number shown.
 */
import { useEffect, useRef } from "react";
import { accepted, callRestWebService } from "./request";
import { askWhileVisible } from "./while-visible";

/** Calls `load` when an open conversation has more entries by others than the page shows. */
export function useNewEntries(voxtrelId: number | undefined, shown: number | undefined, load: () => void) {
  // The effect restarts for another voxtrelId only, so its callback reads the newest count and
  // `load` from here.
  const latest = useRef({ shown, load });
  latest.current = { shown, load };
  useEffect(() => {
    if (!voxtrelId) return;
    const count = () =>
      callRestWebService(
        "restVoxtrelWorkListWsUrl",
        "countVoxtrelEntries",
        { voxtrelId },
        { onLoss: "silent" },
      );
    return askWhileVisible(async () => {
      // A failed count is skipped.
      const answer = await count().catch(() => undefined);
      const { shown, load } = latest.current;
      if (answer && accepted(answer) && shown !== undefined && answer.entriesByOthers > shown) load();
    });
  }, [voxtrelId]);
}
