import { useEffect, useState } from "react";
import { forgetDraft, keepDraft, readDraft } from "./drafts";

/** Like `useState`, but kept as a draft in the session store. */
export function useDraft<T>(name: string, empty: T) {
  const [start] = useState(empty);
  const [value, setValue] = useState<T>(() => readDraft(name) ?? empty);
  useEffect(() => {
    if (JSON.stringify(value) === JSON.stringify(start)) forgetDraft(name);
    else keepDraft(name, value);
  }, [name, value, start]);
  return [value, setValue] as const;
}
