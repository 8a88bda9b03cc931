import { useCallback, useEffect, useRef, useState } from "react";
import { useNewest } from "../../common/request/attempts";
import type { WorklistRow } from "./statuses";
import { askWorklist, type Counts, type Question, rememberSearch, type Worklist } from "./worklist";

export const pageSize = 10;
const noCounts: Counts = { New: 0, Pending: 0, Closed: 0, Junk: 0 };

export interface List {
  question: Question;
  /** The positions that are shown, counted from 1. */
  from: number;
  to: number;
  /** The first position of a page that is on its way: several quick turns are one long one. */
  aim?: number;
  rows: WorklistRow[];
  /** As the tabs show them. That of the status in view is the length of the whole list. */
  counts?: Counts;
  state: "loading" | "shown" | "failed";
}

export const totalOf = ({ question, counts }: List) => counts?.[question.status] ?? 0;
export const hasMore = (list: List) => list.rows.length > 0 && list.to < totalOf(list);

/** An advanced search covers one status: the other tabs keep the numbers of the last plain list. */
function shownCounts({ status, search }: Question, { counts }: Worklist, plain: Counts): Counts {
  return search?.kind === "advance" ? { ...plain, [status]: counts[status] } : counts;
}

/** The first position of the page that holds this one. */
export const pageStart = (position: number) =>
  Math.floor((Math.max(1, position) - 1) / pageSize) * pageSize + 1;

/** The list in view, with its pages. Rows, positions and tab always belong to one answer. */
export function useWorklist(first: Question) {
  const [list, setList] = useState<List>({
    question: first,
    from: 1,
    to: 0,
    rows: [],
    state: "loading",
  });
  /** What the manager saw last in full: a page that cannot be had goes back to it. */
  const shown = useRef(list);
  const plainCounts = useRef(noCounts);
  const newest = useNewest();

  /** The counts of an answer, for the tabs; also those of a step from case to case. */
  const takeCounts = useCallback((question: Question, answer: Worklist) => {
    if (!question.search) plainCounts.current = answer.counts;
    const counts = shownCounts(question, answer, plainCounts.current);
    shown.current = { ...shown.current, counts };
    setList((old) => ({ ...old, counts }));
    return counts[question.status];
  }, []);

  const load = useCallback(
    async (question: Question, from = 1, to = from + pageSize - 1): Promise<void> => {
      const isPage = shown.current.state === "shown" && question === shown.current.question;
      setList((old) => ({ ...old, question, aim: from, rows: isPage ? old.rows : [], state: "loading" }));
      rememberSearch(question.status, question.search);
      const answer = await newest(() => askWorklist(question, from, to));
      if (!answer) return setList((old) => (isPage ? shown.current : { ...old, state: "failed" }));
      const total = takeCounts(question, answer);
      // The list has become shorter meanwhile: its last page takes the place of one that is no more.
      if (answer.rows.length === 0 && from > pageStart(total)) return load(question, pageStart(total));
      const { rows } = answer;
      shown.current = {
        question,
        from,
        to: from + rows.length - 1,
        rows,
        counts: shown.current.counts,
        state: "shown",
      };
      setList(shown.current);
    },
    [newest, takeCounts],
  );

  /** On a phone the list grows in place of turning its pages. */
  const loadMore = useCallback(async () => {
    const { question, to, rows } = shown.current;
    setList((old) => ({ ...old, state: "loading" }));
    const answer = await newest(() => askWorklist(question, to + 1, to + pageSize));
    if (answer) {
      takeCounts(question, answer);
      // Each concern that came in meanwhile has pushed a known one into this page.
      const known = new Set(rows.map((row) => row.voxtrelId));
      const more = answer.rows.filter((row) => !known.has(row.voxtrelId));
      shown.current = { ...shown.current, to: to + answer.rows.length, rows: [...rows, ...more] };
    }
    setList(shown.current);
  }, [newest, takeCounts]);

  const reload = useCallback(() => {
    const { question, from, to } = shown.current;
    return load(question, from, Math.max(to, from + pageSize - 1));
  }, [load]);

  useEffect(() => void load(shown.current.question), [load]);
  return { list, load, loadMore, reload, takeCounts };
}
