/*
 * Loads the inbox rows for a screen, keeps them beside the text of the search box, and turns
 * typing, keys, pastes and clearing into loads. All paths end in `load`, which alone sets the
 * rows, the address to confirm and the searched mark. Input on a phone and released keys on a desk
 * become a `SearchStep`, which `follow` applies.
 */
import { useCallback, useEffect, useState } from "react";
import type { InboxRow } from "../../../../contract/concerns";
import { tracked } from "../../../common/analytics";
import { isMobileDevice } from "../../../common/phone";
import { callRestWebService } from "../../../common/request";
import { unlessDenied, useNewest, useRetry } from "../../../common/request/attempts";
import { restored } from "../../../common/signal";
import { requestContext } from "../../../common/signed-in/user";
import { text as label } from "../../../common/texts/labels";
import { onPushHere } from "../../../frame/push";
import type { InboxKind } from "./inbox-kinds";
import { showResult } from "./result-dialog";
import {
  afterKey,
  afterTyping,
  type Key,
  type SearchStep,
  withoutLastCharacter,
  withoutRefused,
} from "./search-keys";

/**
 * Sent as the search text when there are no words. `load` does not count it as a search.
 */
const everything = "-1";

const loadRows = (searchText: string, onLoss: "stay" | "silent") =>
  tracked(
    "messagesLoad",
    callRestWebService(
      "restVoxtrelWorkListWsUrl",
      "loadStudentVoxtrelWorklist",
      { ...requestContext(), searchText },
      { onLoss },
    ),
  );

export function useInboxList({ followsPushes, clearsSearchAtOnce }: InboxKind) {
  const [rows, setRows] = useState<InboxRow[]>();
  const [addressToConfirm, setAddressToConfirm] = useState<string>();
  /** The rows are what a search has found. */
  const [isSearched, setSearched] = useState(false);
  const [search, setSearch] = useState("");
  const [isLoading, setLoading] = useState(true);
  const newest = useNewest();

  // Only a missing argument becomes "-1"; an empty string is sent as it is.
  const load = useCallback(
    async (words = everything, onLoss: "stay" | "silent" = "stay") => {
      setLoading(true);
      // The catch sits inside, so a silent failure becomes undefined and ends at the check below
      // with the old rows still shown.
      const answer = await newest(() => {
        const asked = loadRows(words, onLoss).then(unlessDenied);
        return onLoss === "silent" ? asked.catch(() => undefined) : asked;
      });
      setLoading(false);
      // 201: there is nothing.
      if (!answer || ![100, 201].includes(answer.responseCode)) return;
      // An answer without a list gives an empty array, not undefined, so `useRetry` below sees the
      // rows as loaded.
      setRows(answer.studentVoxtrelWorklist ?? []);
      setAddressToConfirm(answer.addressToConfirm);
      // Words "  " or "-1" leave this false, "bus" makes it true.
      setSearched(!["", everything].includes(words.trim()));
    },
    [newest],
  );
  useEffect(() => void load(), [load]);
  // The older page shows a push in a dialog, like every other one. What has come may lack the words of a search.
  useEffect(() => (followsPushes ? onPushHere(() => void load()) : undefined), [load, followsPushes]);
  // Without a dependency list this subscribes anew after each render, so the callback reads the
  // current `search`.
  useEffect(() => restored.subscribe(() => void load(search.trim() || everything)));
  useRetry(!rows && !isLoading, load);

  // Compares with undefined because words "" must still load.
  function follow({ text, words, isRefused }: SearchStep) {
    setSearch(text);
    if (words !== undefined) void load(words);
    if (isRefused) void showResult(label("messages_validCharacters", "Please Enter Valid Characters."));
  }
  return {
    rows,
    addressToConfirm,
    isSearched,
    isLoading,
    search,
    load,
    refresh: () => void load(search.trim() || everything, "silent"),
    /** Each change of the box. On a phone it is all there is to know, and a mouse pastes without a key. */
    type(text: string, isPasted: boolean) {
      const plain = isPasted ? withoutRefused(text) : text;
      // On a desk plain typing only fills the box; the search waits for `releaseKey`.
      if (isMobileDevice()) follow(afterTyping(plain));
      else if (isPasted) follow({ text: plain, words: plain });
      else setSearch(plain);
    },
    releaseKey: (text: string, key: Key) => !isMobileDevice() && follow(afterKey(text, key)),
    clearSearch: () => follow(clearsSearchAtOnce ? { text: "", words: "" } : withoutLastCharacter(search)),
    startOver() {
      setSearch("");
      void load();
    },
  };
}

export type InboxList = ReturnType<typeof useInboxList>;
