import { useEffect, useState } from "react";
import { sessionMark } from "./user";

/**
 * What somebody has typed before the sign-in lives in the history entry: it outlasts a reload, which phones do while
 * their owner looks up a mailed code, and nobody who opens the page anew finds it. It ends with the next sign-in or
 * sign-out, since whoever goes back after that may be somebody else. Never keep a password here.
 */
let changed: Record<string, unknown> = {};

function entries(): Record<string, unknown> {
  const { mark, values } = history.state?.kept ?? {};
  return mark === sessionMark() ? values : {};
}

function write() {
  try {
    const kept = { mark: sessionMark(), values: { ...entries(), ...changed } };
    history.replaceState({ ...history.state, kept }, "");
    changed = {};
  } catch {
    // Some browsers refuse more than a hundred calls in half a minute.
    setTimeout(write, 1000);
  }
}

export function keep(name: string, value: unknown) {
  if (Object.keys(changed).length === 0) queueMicrotask(write);
  changed[name] = value;
}

export const kept = <T>(name: string) => entries()[name] as T | undefined;

/** Like `useState`, but it outlasts a reload. */
export function useKept<T>(name: string, start: T) {
  const [value, setValue] = useState<T>(() => kept(name) ?? start);
  useEffect(() => keep(name, value), [name, value]);
  return [value, setValue] as const;
}

/** A step that opens over a form, such as the mailed code: the browser's Back leads to the form again. */
export function useKeptStep(name: string) {
  const [isOpen, setOpen] = useKept(name, false);
  useEffect(() => {
    const follow = () => setOpen(kept(name) ?? false);
    window.addEventListener("popstate", follow);
    return () => window.removeEventListener("popstate", follow);
  }, [name, setOpen]);
  const open = (opens: boolean) => {
    if (opens && !isOpen) history.pushState(history.state, "");
    setOpen(opens);
  };
  return [isOpen, open] as const;
}
