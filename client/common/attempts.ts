import { useCallback, useEffect, useRef } from "react";
import { dialogBoxErrorDisplayLoginCommon } from "./dialogs";
import { getMessageNetwokErrorCommon } from "./network";
import { RequestFailed } from "./request";

/** Gives nothing when the exchange broke down. The person is told and stays, with what was typed. */
export async function attempt<T>(
  work: () => Promise<T>,
  isWanted: () => boolean = () => true,
): Promise<T | undefined> {
  try {
    return await work();
  } catch (error) {
    if (!(error instanceof RequestFailed)) throw error;
    if (isWanted()) dialogBoxErrorDisplayLoginCommon(getMessageNetwokErrorCommon(), "stay");
  }
}

/**
 * Runs requests of which only the newest counts. What an earlier one brings later never comes back to its
 * caller, and neither does an answer for a component that is gone.
 */
export function useNewest() {
  const turn = useRef(0);
  useEffect(
    () => () => {
      turn.current++;
    },
    [],
  );
  return useCallback(async <T>(work: () => Promise<T>): Promise<T | undefined> => {
    const mine = ++turn.current;
    const isWanted = () => mine === turn.current;
    const answer = await attempt(work, isWanted);
    return isWanted() ? answer : new Promise<never>(() => {});
  }, []);
}
