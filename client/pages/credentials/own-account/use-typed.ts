import { useState } from "react";

interface Typed {
  text: string;
  /** Once it is saved: what was stored until then. */
  replaced?: string;
}

/** What somebody types over a stored value. After a save the stored one shows again, which the office may have changed. */
export function useTyped(stored: string, initial?: string) {
  const [typed, setTyped] = useState<Typed | undefined>(
    initial === undefined ? undefined : { text: initial },
  );
  const isLoadedAnew = typed?.replaced !== undefined && typed.replaced !== stored;
  const text = typed && !isLoadedAnew ? typed.text : stored;
  return {
    text,
    type: (text: string) => setTyped({ text }),
    discard: () => setTyped(undefined),
    markSaved: () => setTyped({ text, replaced: stored }),
  };
}
