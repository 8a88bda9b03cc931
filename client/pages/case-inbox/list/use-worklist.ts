import { useCallback, useEffect, useState } from "react";
import { maxMatches } from "../../../../contract/search-limit";
import { getMessageNetwokErrorCommon } from "../../../common/phone/network";
import { Refused } from "../../../common/request";
import { useNewest, useRetry } from "../../../common/request/attempts";
import { restored } from "../../../common/signal";
import type { Status, WorklistRow } from "../statuses";
import {
  besideRow,
  type Counts,
  loadWorklist,
  type Query,
  type Range,
  rememberSearch,
  type Worklist,
} from "./worklist";

export const pageSize = 10;
export const pageSizeOf = ({ search, pagesSearch }: Query) => (search && !pagesSearch ? 999_999 : pageSize);

export interface List {
  query: Query;
  /** The positions that are shown, counted from 1. */
  from: number;
  to: number;
  /** The first position of a page that is on its way: several quick turns are one long one. */
  target?: number;
  rows: WorklistRow[];
  /** As the tabs show them, as far as they are known. That of the status in view is the length of the whole list. */
  counts?: Partial<Counts>;
  /** How many the last search has found in each status. */
  found?: Counts;
  /** Without a search. While a case is open, these go on alone. */
  plain?: Counts;
  state: "loading" | "shown" | "failed";
  /** Why it failed. */
  fault?: string;
}

export const totalOf = ({ query, counts }: List) => counts?.[query.status] ?? 0;
export const hasMore = (list: List) => list.rows.length > 0 && list.to < totalOf(list);

/** As people read it: a search counts no further than its limit. */
export function shownCount({ query: { search }, counts, found }: List, status: Status) {
  const count = counts?.[status];
  return search && count === maxMatches && found?.[status] === count ? `${count}+` : count;
}

/** As a tab shows it. */
export const tabCount = (list: List, status: Status) =>
  list.query.search ? shownCount(list, status) : (list.plain ?? list.counts)?.[status];

/** An advanced or unpaged search covers one status: the other tabs keep the numbers of the last plain list. */
function withCounts(old: List, { status, search, pagesSearch }: Query, { counts }: Worklist): List {
  if (!search) return { ...old, counts, plain: counts, found: undefined };
  const isOfOneStatus = search.kind === "advance" || !pagesSearch;
  return {
    ...old,
    found: counts,
    counts: isOfOneStatus ? { ...old.plain, [status]: counts[status] } : counts,
  };
}

const withAnswer = (old: List, query: Query, answer: Worklist): List => ({
  ...withCounts(old, query, answer),
  from: answer.from,
  to: answer.from + answer.rows.length - 1,
  target: undefined,
  rows: answer.rows,
  state: "shown",
});

/** The first position of the page that holds this one. */
export const pageStart = (position: number, size = pageSize) =>
  Math.floor((Math.max(1, position) - 1) / size) * size + 1;

/** Where the list has become shorter meanwhile, its last page. */
async function loadPage(query: Query, from: number, range: Range, onLoss?: "silent"): Promise<Worklist> {
  const answer = await loadWorklist(query, range, onLoss);
  const size = pageSizeOf(query);
  const last = pageStart(answer.counts[query.status], size);
  if (answer.rows.length > 0 || from <= last) return answer;
  return loadPage(query, last, [last, last + size - 1], onLoss);
}

/** The list in view, with its pages. Rows, positions and tab always belong to one answer. */
export function useWorklist(first: Query) {
  const [list, setList] = useState<List>({ query: first, from: 1, to: 0, rows: [], state: "loading" });
  const newest = useNewest();

  const load = useCallback(
    async (
      query: Query,
      from = 1,
      /** What to ask for: the positions from there on, or the same ones counted from a row in view. */
      range: Range = [from, from + pageSizeOf(query) - 1],
    ): Promise<void> => {
      const rowsOf = (old: List) => (query === old.query ? old.rows : []);
      setList((old) => ({ ...old, query, target: from, rows: rowsOf(old), state: "loading" }));
      rememberSearch(query.status, query.search);
      let fault: string | undefined;
      const answer = await newest(() =>
        loadPage(query, from, range).catch((error) => {
          fault = error instanceof Refused ? error.message : getMessageNetwokErrorCommon(error);
          throw error;
        }),
      );
      // Where another page cannot be had, the one in view stays.
      if (!answer)
        return setList((old) => ({
          ...old,
          target: undefined,
          state: old.rows.length > 0 ? "shown" : "failed",
          fault,
        }));
      setList((old) => withAnswer(old, query, answer));
    },
    [newest],
  );

  /** On a phone the list grows in place of turning its pages. */
  const loadMore = async () => {
    const last = list.rows.at(-1);
    if (!last) return;
    setList((old) => ({ ...old, state: "loading" }));
    const answer = await newest(() => loadWorklist(list.query, besideRow(last, 1, pageSize)));
    setList((old) => {
      if (!answer) return { ...old, state: "shown" };
      // One whose reporter has written again may come a second time.
      const known = new Set(old.rows.map((row) => row.voxtrelId));
      const added = answer.rows.filter((row) => !known.has(row.voxtrelId));
      const to = answer.from + answer.rows.length - 1;
      return { ...withCounts(old, list.query, answer), to, rows: [...old.rows, ...added], state: "shown" };
    });
  };

  /** Another page of the list in view. Colleagues may have moved concerns into it and out of it since. */
  const turnTo = (from: number) => {
    const { query, rows, from: start } = list;
    const size = pageSizeOf(query);
    const [first, last] = [rows[0], rows.at(-1)];
    if (from === 1 || !first || !last) return load(query, from);
    const [row, steps] = from < start ? [first, from - start] : [last, from - start - rows.length + 1];
    return load(query, from, besideRow(row, steps, size));
  };

  const shownRange = (): Range => {
    const { query, from, to, rows } = list;
    const end = Math.max(to, from + pageSizeOf(query) - 1);
    const [first] = rows;
    return from > 1 && first ? besideRow(first, 0, end - from + 1) : [from, end];
  };
  const reload = () => load(list.query, list.from, shownRange());

  /**
   * Takes in what others have done, unless the manager has gone on meanwhile. What a search has found stays. In a list that
   * grows, new rows push none out. `isFree` is asked once more when the answer is there.
   */
  const refresh = async (isFree: () => boolean, grows = false) => {
    const { query, from, state, rows } = list;
    if (state !== "shown" || query.search) return;
    const [start, end, beside] = shownRange();
    const ask = (more: number) =>
      loadPage(query, from, [start, end + more, beside], "silent").catch(() => undefined);
    let answer = await ask(grows ? pageSize : 0);
    // After a long pause more have come than were asked for.
    const added = answer ? answer.counts[query.status] - totalOf(list) : 0;
    if (grows && added > pageSize) answer = await ask(added);
    if (!answer || !isFree()) return;
    const last = answer.rows.findLastIndex((row) => rows.some((old) => old.voxtrelId === row.voxtrelId));
    const shown = { ...answer, rows: answer.rows.slice(0, Math.max(pageSize, last + 1)) };
    setList((old) => (old === list ? withAnswer(old, query, shown) : old));
  };

  /** For the tabs alone: the open case keeps its place in the list. */
  const recount = async () => {
    const { query, plain } = list;
    if (query.search) return;
    const answer = await loadWorklist(query, [1, 1], "silent").catch(() => undefined);
    const isLatest = (old: List) => old.query === query && old.plain === plain;
    if (answer) setList((old) => (isLatest(old) ? { ...old, plain: answer.counts } : old));
  };

  // biome-ignore lint/correctness/useExhaustiveDependencies: the first list, once
  useEffect(() => void load(first), [load]);
  useEffect(() => restored.subscribe(reload));
  useRetry(list.state === "failed", reload);
  return {
    list,
    load,
    loadMore,
    turnTo,
    reload,
    refresh,
    recount,
    /** The counts of an answer, for the tabs; also those of a step from case to case. */
    takeCounts: (query: Query, answer: Worklist) =>
      setList((old) => {
        const fresh = withCounts(old, query, answer);
        // What has left the list may have stood before its last row: more may follow that one.
        return { ...fresh, to: old.to - Math.max(0, totalOf(old) - totalOf(fresh)) };
      }),
    /** After a move out of a search, whose answers do not count the other tabs. */
    countMoved: (moved: number, from: Status, to: Status) =>
      setList(({ plain, ...old }) => ({
        ...old,
        plain: plain && { ...plain, [from]: plain[from] - moved, [to]: plain[to] + moved },
      })),
    /** A search keeps its rows while one of its cases is open. */
    markRead: useCallback((id: number) => {
      const read = (row: WorklistRow): WorklistRow =>
        row.voxtrelId === id ? { ...row, readByTeacher: "Y" } : row;
      setList((old) => ({ ...old, rows: old.rows.map(read) }));
    }, []),
  };
}
