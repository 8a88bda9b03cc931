import { useEffect, useState } from "react";
import { sessionMark } from "../signed-in/user";

/**
 * What somebody has typed before the sign-in lives in the history entry: it outlasts a reload, which phones do while
 * their owner looks up a mailed code, and nobody who opens the page anew finds it. It ends with the next sign-in or
 * sign-out, since whoever goes back after that may be somebody else. Never keep a password here.
 */
let page: { mark: string | null; values: Record<string, unknown> } | undefined = history.state?.kept;
let isWritten = true;

function current() {
  const mark = sessionMark();
  if (page?.mark !== mark) page = { mark, values: {} };
  return page;
}

function write() {
  try {
    history.replaceState({ ...history.state, kept: current() }, "");
    isWritten = true;
  } catch {
    // Some browsers refuse more than a hundred calls in half a minute.
    setTimeout(write, 1000);
  }
}

export function keep(name: string, value: unknown) {
  current().values[name] = value;
  if (isWritten) queueMicrotask(write);
  isWritten = false;
}

export const kept = <T>(name: string) => current().values[name] as T | undefined;

// A form and the step over it are two entries of one page: what is corrected or emptied in one is so in the other.
window.addEventListener("popstate", () => page && write());

/** Like `useState`, but it outlasts a reload. */
export function useKept<T>(name: string, start: T) {
  const [value, setValue] = useState<T>(() => kept(name) ?? start);
  useEffect(() => keep(name, value), [name, value]);
  return [value, setValue] as const;
}

/**
 * The step that opens over a form when a code was mailed to somebody: the browser's Back leads to the form again, and
 * Forward to the step, unless another address has been typed meanwhile.
 */
export function useKeptStep(recipient: string) {
  const [isOpen, setOpen] = useState(() => history.state?.codeSentTo === recipient);
  useEffect(() => {
    const follow = () => setOpen(history.state?.codeSentTo === recipient);
    window.addEventListener("popstate", follow);
    return () => window.removeEventListener("popstate", follow);
  }, [recipient]);
  const open = (opens: boolean) => {
    if (opens === isOpen) return;
    setOpen(opens);
    try {
      if (opens) history.pushState({ ...history.state, codeSentTo: recipient }, "");
      else history.replaceState({ ...history.state, codeSentTo: undefined }, "");
    } catch {
      // Refused as in `write`: then Back leaves the page.
    }
  };
  return [isOpen, open] as const;
}
