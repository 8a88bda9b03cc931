import { useCallback, useEffect, useRef, useState } from "react";
import { useAnswer } from "../../../common/request/attempts";
import { whileBusy } from "../../../common/screen/busy";
import { useKind } from "../inbox-kind";
import type { Status, WorklistRow } from "../statuses";
import { noteOf } from "./case-record";
import { loadConversation, loadResponses, type Response, translateConversation } from "./case-requests";

export type RecordedResponse = Response & { note: string };

/** What the service knows about the open concern beside its row. `tab` is the status that it had there. */
export function useCase({ voxtrelId: id }: WorklistRow, tab: Status, userId: string) {
  const { translates } = useKind();
  // The choice ends with its case: a concern goes to the translation service only when somebody asks.
  const [choice, setChoice] = useState<{ id: number; language: string }>();
  if (choice && choice.id !== id) setChoice(undefined);
  /** In which the manager reads: "" for the original. */
  const language = choice?.id === id ? choice.language : "";

  const original = useAnswer(useCallback(() => loadConversation(id, tab, translates), [id, tab, translates]));
  const translation = useAnswer(
    useCallback(async () => (language ? translateConversation(id, language) : undefined), [id, language]),
  );
  // Whatever the status: a colleague may have answered a new one, and one taken back from Junk has its answers still.
  const recorded = useAnswer(useCallback(() => loadResponses(id, tab, userId), [id, tab, userId]));
  /** The case that is being loaded again. The manager may go on to another meanwhile. */
  const [reloading, setReloading] = useState<number>();
  const loadAgain = async (...parts: { load(): Promise<void> }[]) => {
    setReloading(id);
    await Promise.all(parts.map((part) => part.load()));
    setReloading(undefined);
  };
  const isLoading = original.isLoading || recorded.isLoading;
  const status = original.answer?.status ?? tab;
  // Somebody may write between the two requests, or one of them fail: what both have brought is in view.
  const arrived = Math.min(original.answer?.version ?? 0, recorded.answer?.version ?? 0);
  const version = reloading === id || !arrived ? undefined : arrived;
  const shown = useRef({ id, version: 0 });
  if (shown.current.id !== id) shown.current = { id, version: 0 };
  if (version) shown.current.version = version;
  // What was written since stays as it is until it is translated, too; one's own words need no translation.
  const conversation = original.answer?.entries.map(
    (entry) => translation.answer?.find(({ id }) => id === entry.id) ?? entry,
  );
  const isUntranslated = Boolean(language) && !translation.isLoading && !translation.answer;
  useEffect(() => {
    if (isUntranslated) setChoice(undefined);
  }, [isUntranslated]);
  return {
    /** As it was written: the exported record never holds a machine translation. */
    original: original.answer?.entries,
    conversation,
    /** Undefined while it is being loaded. */
    version,
    /** What the manager decides on: the last one that was in view as a whole, also while a later one is on its way. 0 before. */
    shownVersion: shown.current.version,
    /** A colleague may have moved it since its list was loaded. */
    status,
    escalatedOn: original.answer?.escalatedOn,
    responses: recorded.answer?.students.map(
      (response): RecordedResponse => ({ ...response, note: noteOf(status, response) }),
    ),
    isLoading,
    language,
    /** Of the texts in `conversation`, where they are a translation. */
    translatedTo: translation.answer ? language : undefined,
    setLanguage: (language: string) => setChoice({ id, language }),
    /** Takes in what others have written, and keeps the language. */
    refresh: () => void loadAgain(original, translation, recorded),
    /** After the manager's own change: nothing is decided until it is in view. */
    reload: () => void whileBusy(() => loadAgain(original, recorded)),
  };
}

export type LoadedCase = ReturnType<typeof useCase>;
