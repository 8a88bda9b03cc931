import { useState } from "react";
import { whileBusy } from "../../common/busy";
import { attempt } from "../../common/request/attempts";

/** Ask `isSending` first: a second tap may come when the page is free again, and before the form is drawn empty. */
export function useSending() {
  const [isSending, setSending] = useState(false);
  const send = <T>(work: () => Promise<T>) => {
    setSending(true);
    return whileBusy(() => attempt(work)).finally(() => setSending(false));
  };
  return { isSending, send };
}
