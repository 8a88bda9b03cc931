import { useCallback, useEffect, useRef, useState } from "react";
import type { Envelope } from "../../../contract/endpoint";
import { whileBusy } from "../screen/busy";
import { onShowMsgDialog, showLostNetwork } from "../screen/dialogs";
import { restored, retried } from "../signal";
import { isDenied } from "./answer-texts";
import { accepted, Refused, RequestFailed } from "./index";

/** For loads that read most codes as "nothing there": a lost session, a missing right and a rate limit are not that. */
export function unlessDenied<A extends Envelope>(answer: A): A {
  if (isDenied(answer)) throw new Refused(answer);
  return answer;
}

/** For loads that can show nothing but a success. */
export function unlessRefused<A extends Envelope>(answer: A) {
  if (!accepted(answer)) throw new Refused(answer);
  return answer;
}

/** Shows a failed exchange or a `Refused` in a dialog and returns undefined. The page keeps what was typed. */
export async function attempt<T>(
  work: () => Promise<T>,
  isWanted: () => boolean = () => true,
): Promise<T | undefined> {
  try {
    return await work();
  } catch (error) {
    if (!(error instanceof RequestFailed || error instanceof Refused)) throw error;
    if (!isWanted()) return;
    if (error instanceof RequestFailed) showLostNetwork("stay", error);
    // A lost session has its own dialog.
    else if (error.answer.responseCode !== 401)
      void onShowMsgDialog(error.message, error.answer.responseCode);
  }
}

/**
 * Saves with the page locked. Gives nothing when the exchange broke down or the session is over: the person has been
 * told, and what was typed is still there.
 */
export async function attemptSave<A extends Envelope>(send: () => Promise<A>): Promise<A | undefined> {
  const answer = await attempt(() => whileBusy(send));
  return Number(answer?.responseCode) === 401 ? undefined : answer;
}

/** Starts a request of this component, and tells whether it is still the latest. None is after the component has gone. */
function useLatestCheck() {
  const latestId = useRef(0);
  useEffect(
    () => () => {
      latestId.current++;
    },
    [],
  );
  return useCallback(() => {
    const id = ++latestId.current;
    return () => id === latestId.current;
  }, []);
}

/**
 * Runs requests of which only the latest counts. Superseded ones, and those of an unmounted component, never
 * resolve.
 */
export function useNewest() {
  const start = useLatestCheck();
  return useCallback(
    async <T>(work: () => Promise<T>): Promise<T | undefined> => {
      const isWanted = start();
      const answer = await attempt(work, isWanted);
      return isWanted() ? answer : new Promise<never>(() => {});
    },
    [start],
  );
}

/** Loads again with the rest of the page. */
export function useRetry(hasFailed: boolean, load: () => unknown) {
  useEffect(() => (hasFailed ? retried.subscribe(() => void load()) : undefined), [hasFailed, load]);
}

interface Loaded<T> {
  answer?: T;
  isLoading: boolean;
  /** Resolves in any case: a page may be locked until then. */
  load(): Promise<void>;
}

/** The result of `ask`. It is dropped as soon as `ask` changes, so stale data never shows under another heading. */
export function useAnswer<T>(ask: () => Promise<T>): Loaded<T> {
  const [result, setResult] = useState<{ to: typeof ask; answer?: T }>();
  const current = useRef(ask);
  const start = useLatestCheck();
  const load = useCallback(async () => {
    // Ignore reloads requested after unmount.
    if (current.current !== ask) return;
    const isWanted = start();
    const answer = await attempt(ask, isWanted);
    if (!isWanted()) return;
    // A failed reload keeps the previous answer.
    setResult((before) => (before?.to === ask && answer === undefined ? before : { to: ask, answer }));
  }, [start, ask]);
  useEffect(() => {
    current.current = ask;
    void load();
    return restored.subscribe(load);
  }, [load, ask]);
  const isHere = result?.to === ask;
  useRetry(isHere && result.answer === undefined, load);
  return { answer: isHere ? result.answer : undefined, isLoading: !isHere, load };
}
