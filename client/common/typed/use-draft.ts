/*
 * Keeps a piece of state in step with its stored draft, which goes when the value is back at its
 * start.
 */
import { useEffect, useState } from "react";
import { forgetDraft, readDraft, writeDraft } from "./drafts";

/** Like `useState`, but stored as a draft. */
export function useDraft<T>(name: string, empty: T) {
  // Holds the first `empty`, so a new object at each render does not rerun the effect.
  const [start] = useState(empty);
  const [value, setValue] = useState<T>(() => readDraft(name) ?? empty);
  useEffect(() => {
    if (JSON.stringify(value) === JSON.stringify(start)) forgetDraft(name);
    else writeDraft(name, value);
  }, [name, value, start]);
  return [value, setValue] as const;
}
