import { useState } from "react";
import { isStakeholder } from "../../common/user";
import type { Status, WorklistRow } from "./statuses";
import { pageStart, useWorklist } from "./use-worklist";
import { asker, type Question, type Search, simpleSearch } from "./worklist";

export interface OpenCase {
  row: WorklistRow;
  /** In the list that it was opened from, counted from 1. */
  position: number;
}

const firstQuestion = (status: Status): Question => {
  const { projectId, userId } = asker();
  return { status, projectId, userId, categoryType: isStakeholder() ? "Positive" : "-1" };
};

/** The list in view, what it is narrowed to, and the case that is open in its place. */
export function useInbox(first: Status) {
  const [question] = useState(() => firstQuestion(first));
  const { load, ...worklist } = useWorklist(question);
  const [word, setWord] = useState("");
  /** Counts how often the inbox has started afresh. */
  const [visit, setVisit] = useState(0);
  const [opened, setOpened] = useState<OpenCase>();
  const [lastOpened, setLastOpened] = useState<number>();
  const [note, tell] = useState("");
  const open = (next?: OpenCase) => {
    setOpened(next);
    if (!next) return;
    setLastOpened(next.row.voxtrelId);
    tell("");
  };

  const ask = (changed: Partial<Question>) => {
    open(undefined);
    return load({ ...worklist.list.question, ...changed });
  };
  /** As if the page had been loaded again on this tab, but at once, with the same filters and where one was. */
  const restart = (status: Status) => {
    const { question, from, to } = worklist.list;
    const position = opened?.position ?? from;
    setVisit(visit + 1);
    setWord("");
    open(undefined);
    if (status !== question.status || question.search) void ask({ status, search: undefined });
    else if (from <= position && position <= to) void worklist.reload();
    else void load(question, pageStart(position));
  };
  const { search, status } = worklist.list.question;
  return {
    ...worklist,
    visit,
    /** Starts afresh after a change of status; the note says what happened. */
    reopen(tab: Status, happened = "") {
      if (happened) tell(happened);
      restart(tab);
    },
    /** The rows of a search are still there; a plain list is loaded again. */
    closeCase: () => (search ? open(undefined) : restart(status)),
    note,
    tell,
    word,
    setWord,
    opened,
    open,
    lastOpened,
    turnTo: (from: number) => load(worklist.list.question, from),
    /** Another tab, project or person. A word in the search box goes along. */
    show: (changed: Partial<Question>) =>
      ask({ ...changed, search: word.trim() ? simpleSearch(word) : undefined }),
    search(search?: Search) {
      // An advanced search is not about the word in the box.
      if (search?.kind !== "simple") setWord("");
      return ask({ search });
    },
  };
}

export type InboxState = ReturnType<typeof useInbox>;
