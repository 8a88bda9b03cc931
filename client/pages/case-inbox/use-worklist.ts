import { useCallback, useEffect, useRef, useState } from "react";
import { Refused } from "../../common/request";
import { useNewest } from "../../common/request/attempts";
import { type Status, statuses, type WorklistRow } from "./statuses";
import {
  type Beside,
  besideRow,
  type Counts,
  loadWorklist,
  type Query,
  rememberSearch,
  type Worklist,
} from "./worklist";

export const pageSize = 10;
export const pageSizeOf = ({ search, pagesSearch }: Query) => (search && !pagesSearch ? 999_999 : pageSize);
const noCounts: Counts = { New: 0, Pending: 0, Closed: 0, Junk: 0 };

export interface List {
  query: Query;
  /** The positions that are shown, counted from 1. */
  from: number;
  to: number;
  /** The first position of a page that is on its way: several quick turns are one long one. */
  target?: number;
  rows: WorklistRow[];
  /** As the tabs show them. That of the status in view is the length of the whole list. */
  counts?: Counts;
  state: "loading" | "shown" | "failed";
  /** Why it failed, where the service said so. */
  refusal?: string;
}

export const totalOf = ({ query, counts }: List) => counts?.[query.status] ?? 0;
export const hasMore = (list: List) => list.rows.length > 0 && list.to < totalOf(list);

/** An advanced or unpaged search covers one status: the other tabs keep the numbers of the last plain list. */
function shownCounts({ status, search, pagesSearch }: Query, { counts }: Worklist, plain: Counts): Counts {
  const isOfOneStatus = search && (search.kind === "advance" || !pagesSearch);
  return isOfOneStatus ? { ...plain, [status]: counts[status] } : counts;
}

/** The other tab that holds the concern whose number was searched. */
function tabOfNumber({ status, search }: Query, { counts }: Worklist): Status | undefined {
  if (search?.kind !== "simple" || !/^#?\d+$/.test(search.word) || counts[status] > 0) return undefined;
  return (Object.keys(noCounts) as Status[]).find((other) => counts[other] > 0);
}

/** Concerns to which somebody has written since the manager saw them in this list, in the version of then. */
type Unread = Map<number, Pick<WorklistRow, "version"> & { status: Status }>;

/**
 * The list loaded anew. What was written to a concern since does not show in its row: it stays unread until it is opened,
 * also after a look at another list, and is not decided on together with others before.
 */
function withNews(rows: WorklistRow[], status: Status, { query, rows: before }: List, unread: Unread) {
  if (!statuses[status].isSelectable) return rows;
  return rows.map((row) => {
    const id = row.voxtrelId;
    const seen = status === query.status ? before.find(({ voxtrelId }) => voxtrelId === id) : undefined;
    const known = unread.get(id)?.status === status ? unread.get(id) : seen;
    if (!known || known.version >= row.version) return row;
    const { version } = known;
    unread.set(id, { status, version });
    return { ...row, version, noMessage: "Y" as const, readByTeacher: "N" as const };
  });
}

/** The first position of the page that holds this one. */
export const pageStart = (position: number) =>
  Math.floor((Math.max(1, position) - 1) / pageSize) * pageSize + 1;

/** The list in view, with its pages. Rows, positions and tab always belong to one answer. */
export function useWorklist(first: Query) {
  const [list, setList] = useState<List>({
    query: first,
    from: 1,
    to: 0,
    rows: [],
    state: "loading",
  });
  /** What the manager saw last in full: a page that cannot be had goes back to it. */
  const shown = useRef(list);
  const unread = useRef<Unread>(new Map());
  const plainCounts = useRef(noCounts);
  const newest = useNewest();

  /** The counts of an answer, for the tabs; also those of a step from case to case. */
  const takeCounts = useCallback((query: Query, answer: Worklist) => {
    if (!query.search) plainCounts.current = answer.counts;
    const counts = shownCounts(query, answer, plainCounts.current);
    shown.current = { ...shown.current, counts };
    setList((old) => ({ ...old, counts }));
    return counts[query.status];
  }, []);

  const load = useCallback(
    async (
      query: Query,
      from = 1,
      to = from + pageSizeOf(query) - 1,
      /** The same positions, counted from a row in view. */
      beside: [number, number, Beside?] = [from, to],
    ): Promise<void> => {
      const isPage = shown.current.state === "shown" && query === shown.current.query;
      setList((old) => ({ ...old, query, target: from, rows: isPage ? old.rows : [], state: "loading" }));
      rememberSearch(query.status, query.search);
      let refusal: string | undefined;
      const answer = await newest(() =>
        loadWorklist(query, ...beside).catch((error) => {
          if (error instanceof Refused) refusal = error.message;
          throw error;
        }),
      );
      if (!answer) return setList((old) => (isPage ? shown.current : { ...old, state: "failed", refusal }));
      const total = takeCounts(query, answer);
      const status = tabOfNumber(query, answer);
      if (status) return load({ ...query, status });
      // The list has become shorter meanwhile: load its last page instead.
      if (answer.rows.length === 0 && from > pageStart(total)) return load(query, pageStart(total));
      const rows = withNews(answer.rows, query.status, shown.current, unread.current);
      shown.current = {
        query,
        from: answer.from,
        to: answer.from + rows.length - 1,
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
    const { query, rows } = shown.current;
    const last = rows.at(-1);
    if (!last) return;
    setList((old) => ({ ...old, state: "loading" }));
    const answer = await newest(() => loadWorklist(query, ...besideRow(last, 1, pageSize)));
    if (answer) {
      takeCounts(query, answer);
      // One whose reporter has written again may come a second time.
      const known = new Set(rows.map((row) => row.voxtrelId));
      const added = answer.rows.filter((row) => !known.has(row.voxtrelId));
      const more = withNews(added, query.status, shown.current, unread.current);
      const to = answer.from + answer.rows.length - 1;
      shown.current = { ...shown.current, to, rows: [...rows, ...more] };
    }
    setList(shown.current);
  }, [newest, takeCounts]);

  /** After a move out of a search, whose answers do not count the other tabs. */
  const countMoved = useCallback((moved: number, from: Status, to: Status) => {
    const { current } = plainCounts;
    plainCounts.current = { ...current, [from]: current[from] - moved, [to]: current[to] + moved };
  }, []);

  /** Another page of the list in view. Colleagues may have moved concerns into it and out of it since. */
  const turnTo = useCallback(
    (from: number) => {
      const { query, rows, from: start } = shown.current;
      const size = pageSizeOf(query);
      const [first, last] = [rows[0], rows.at(-1)];
      if (from === 1 || !first || !last) return load(query, from);
      const beside =
        from < start
          ? besideRow(first, from - start, size)
          : besideRow(last, from - start - rows.length + 1, size);
      return load(query, from, from + size - 1, beside);
    },
    [load],
  );

  const reload = useCallback(() => {
    const { query, from, to, rows } = shown.current;
    const end = Math.max(to, from + pageSizeOf(query) - 1);
    const [first] = rows;
    return load(query, from, end, from > 1 && first ? besideRow(first, 0, end - from + 1) : undefined);
  }, [load]);

  /** Whoever has read a case may decide on it from the list, too. */
  const markRead = useCallback((id: number, version: number) => {
    const mark = (list: List): List => ({
      ...list,
      rows: list.rows.map((row) => (row.voxtrelId === id ? { ...row, version, readByTeacher: "Y" } : row)),
    });
    unread.current.delete(id);
    shown.current = mark(shown.current);
    setList(mark);
  }, []);

  useEffect(() => void load(shown.current.query), [load]);
  return { list, load, loadMore, turnTo, reload, markRead, takeCounts, countMoved };
}
