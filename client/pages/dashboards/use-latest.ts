/*
 * Runs loads for a component and keeps value, progress and error in one state. `run` remembers its
 * load, so a retry after a failure repeats the same one.
 */
import { useRef, useState } from "react";
import { Refused } from "../../common/request";
import { useNewest, useRetry } from "../../common/request/attempts";

interface State<Value> {
  value?: Value;
  isLoading: boolean;
  error?: string;
}

/** Holds the newest load's result, and says on the page why there is none. A failed load keeps the old value. */
export function useLatest<Value>() {
  const [state, setState] = useState<State<Value>>({ isLoading: true });
  const newest = useNewest();
  const latest = useRef<() => Promise<Value>>(undefined);
  async function run(load: () => Promise<Value>, { isQuiet = false } = {}) {
    latest.current = load;
    if (!isQuiet) setState(({ value }) => ({ value, isLoading: true }));
    const result = await newest(() =>
      load().then(
        (value) => ({ value }),
        (error) => {
          // Only a Refused becomes a message on the page; other errors go on to useNewest.
          if (!(error instanceof Refused)) throw error;
          return { error: error.message };
        },
      ),
    );
    // A refusal carries no `value` key, so the spread leaves the old value beside the new error.
    setState(({ value }) => ({ value, ...result, isLoading: false }));
  }
  const hasFailed = !state.isLoading && (state.value === undefined || state.error !== undefined);
  useRetry(hasFailed, () => latest.current && run(latest.current));
  return { ...state, run };
}
