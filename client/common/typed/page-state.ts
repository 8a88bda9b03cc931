import { useEffect, useState } from "react";
import { lastChange } from "../signed-in/across-tabs";

/**
 * What somebody has typed before the sign-in lives in the history entry: it outlasts a reload, which phones do while
 * their owner looks up a mailed code, and nobody who opens the page anew finds it. It ends with the next sign-in or
 * sign-out, since whoever goes back after that may be somebody else. It is no place for a password.
 */
let page: { since: string | null; values: Record<string, unknown> } | undefined = history.state?.pageState;
let isWritten = true;

function current() {
  const since = lastChange();
  if (page?.since !== since) page = { since, values: {} };
  return page;
}

function write() {
  try {
    history.replaceState({ ...history.state, pageState: current() }, "");
    isWritten = true;
  } catch {
    // Some browsers refuse more than a hundred calls in half a minute.
    setTimeout(write, 1000);
  }
}

export function writePageState(name: string, value: unknown) {
  current().values[name] = value;
  if (isWritten) queueMicrotask(write);
  isWritten = false;
}

export const readPageState = <T>(name: string) => current().values[name] as T | undefined;

// A form and the step over it are two entries of one page: what is corrected or emptied in one is so in the other.
window.addEventListener("popstate", () => page && write());

/** Like `useState`, but it outlasts a reload. */
export function usePageState<T>(name: string, start: T) {
  const [value, setValue] = useState<T>(() => readPageState(name) ?? start);
  useEffect(() => writePageState(name, value), [name, value]);
  return [value, setValue] as const;
}
