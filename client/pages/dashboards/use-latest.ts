import { useRef, useState } from "react";
import { NotAnswered } from "./requests";

interface State<Value> {
  value?: Value;
  isLoading: boolean;
  error?: string;
}

/** Holds the result of the load that was started last. An overtaken one is dropped; a failed one keeps the old value. */
export function useLatest<Value>() {
  const [state, setState] = useState<State<Value>>({ isLoading: true });
  const latest = useRef<() => Promise<Value>>(undefined);
  async function run(load: () => Promise<Value>, { isQuiet = false } = {}) {
    latest.current = load;
    if (!isQuiet) setState(({ value }) => ({ value, isLoading: true }));
    try {
      const value = await load();
      if (latest.current === load) setState({ value, isLoading: false });
    } catch (error) {
      if (!(error instanceof NotAnswered)) throw error;
      if (latest.current === load)
        setState(({ value }) => ({ value, isLoading: false, error: error.message }));
    }
  }
  return { ...state, run, retry: () => latest.current && void run(latest.current) };
}
