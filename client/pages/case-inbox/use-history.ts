import { useLayoutEffect, useRef } from "react";
import { isReopened, stepBack } from "../../common/navigation/back";
import { writeTab } from "./address-tab";
import type { Status } from "./statuses";
import type { InboxState } from "./use-inbox";

/** The case that was open when this page was loaded again: by its reader, or by a browser that had put the tab to sleep. */
export const concernBeforeReload = (): number | undefined =>
  isReopened() && history.state?.isCase ? history.state.concernId : undefined;

/**
 * An open case has one entry of its own in the browser's history, so that Back leads to the list. The entry goes when
 * the case is left in any other way. The address names `tab`, if one is given.
 */
export function useCaseHistory({ opened, list, closeCase }: InboxState, tab?: Status) {
  const concernId = opened?.row.voxtrelId;
  const isCaseOpen = concernId !== undefined;
  const isOnItsWay = !isCaseOpen && list.query.search?.kind === "concern";
  const isPopping = useRef(false);
  // Before the case can be seen, and somebody go back from it.
  useLayoutEffect(() => {
    const sync = () => {
      if (isPopping.current) return;
      const hasEntry = Boolean(history.state?.isCase);
      // The entry of a reloaded case stays: browsers skip one that a page adds without a click.
      if (hasEntry && isOnItsWay) return;
      if (hasEntry && !isCaseOpen) {
        isPopping.current = true;
        return stepBack();
      }
      if (tab) writeTab(tab);
      if (!isCaseOpen) return;
      if (hasEntry) {
        if (history.state.concernId !== concernId) history.replaceState({ ...history.state, concernId }, "");
        return;
      }
      // The browser would restore the place that the list had after the case replaced it.
      history.scrollRestoration = "manual";
      history.pushState({ isCase: true, concernId }, "");
    };
    const onPop = () => {
      const isByUser = !isPopping.current;
      isPopping.current = false;
      if (isByUser && isCaseOpen) closeCase();
      else sync();
    };
    sync();
    window.addEventListener("popstate", onPop);
    return () => window.removeEventListener("popstate", onPop);
  });
}
