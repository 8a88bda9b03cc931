import { useCallback, useEffect, useState } from "react";
import { useAnswer } from "../../common/request/attempts";
import { loadConversation, loadResponses, translateConversation } from "./case-requests";
import { useKind } from "./inbox-kind";
import type { Status } from "./statuses";

/** What the service knows about the open concern beside its row. */
export function useCase(id: number, status: Status, userId: string) {
  const { tabs, translates } = useKind();
  const hasResponses = Boolean(tabs[status].can.responses);
  /** In which the manager reads: "" for the original. It stays for the next case. */
  const [language, setLanguage] = useState("");

  const original = useAnswer(
    useCallback(() => loadConversation(id, status, translates), [id, status, translates]),
  );
  const translation = useAnswer(
    useCallback(async () => (language ? translateConversation(id, language) : undefined), [id, language]),
  );
  const recorded = useAnswer(
    useCallback(
      async () => (hasResponses ? loadResponses(id, status, userId) : []),
      [id, status, userId, hasResponses],
    ),
  );
  const isUntranslated = Boolean(language) && !translation.isLoading && !translation.answer;
  useEffect(() => {
    if (isUntranslated) setLanguage("");
  }, [isUntranslated]);
  return {
    /** As it was written: the exported record never holds a machine translation. */
    original: original.answer,
    conversation: translation.answer ?? original.answer,
    responses: recorded.answer,
    isLoading: original.isLoading || recorded.isLoading,
    language,
    setLanguage,
    reload() {
      // A translation made earlier would lack what was just written.
      setLanguage("");
      for (const part of [original, recorded]) void part.load();
    },
  };
}

export type LoadedCase = ReturnType<typeof useCase>;
