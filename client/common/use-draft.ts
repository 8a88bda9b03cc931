import { useEffect, useState } from "react";
import { forgetDraft, keepDraft, readDraft } from "./drafts";

/** The state of a field or form that is there again when the person comes back to it. */
export function useDraft<T>(name: string, empty: T) {
  const [start] = useState(empty);
  const [value, setValue] = useState<T>(() => readDraft(name) ?? empty);
  useEffect(() => {
    if (JSON.stringify(value) === JSON.stringify(start)) forgetDraft(name);
    else keepDraft(name, value);
  }, [name, value, start]);
  return [value, setValue] as const;
}
