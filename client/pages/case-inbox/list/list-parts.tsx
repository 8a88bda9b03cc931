import { VisuallyHidden } from "@mantine/core";
import { useEffect, useEffectEvent, useRef } from "react";
import { askWhileVisible } from "../../../common/request/while-visible";
import { text } from "../../../common/texts/labels";
import { NotLoaded } from "../../../parts/not-loaded";
import { EmptyState, Spinner } from "../../../parts/note";
import { statusName } from "../statuses";
import type { InboxState } from "../use-inbox";
import { Elsewhere } from "./elsewhere";
import type { Selection } from "./use-selection";
import { type List, totalOf } from "./use-worklist";
import { ALL, type Search } from "./worklist";

/** In place of the rows while there are none. */
export function NoRows({ inbox }: { inbox: InboxState }) {
  const { state } = inbox.list;
  if (state === "loading") return <Spinner />;
  if (state === "shown") return <EmptyState action={<Elsewhere inbox={inbox} />} />;
  return <NotLoaded message={inbox.list.fault} />;
}

/** Returns to where the list was left, and the focus to the row of the case that was open. */
export function useRowFocus(inbox: InboxState, rowPrefix: string) {
  const panel = useRef<HTMLElement>(null);
  useEffect(() => {
    // Whoever was far down in a case does not land there in the list.
    if (inbox.lastOpened) scrollTo(0, inbox.scrolled.current);
  }, [inbox.scrolled, inbox.lastOpened]);
  // biome-ignore lint/correctness/useExhaustiveDependencies: the row may come with the answer, or be gone with it.
  useEffect(() => {
    // On arrival nothing has lost the focus yet: it starts before the search and the tabs.
    if (!navigator.userActivation.hasBeenActive) return;
    if (![document.body, panel.current].includes(document.activeElement as HTMLElement)) return;
    const row = document.getElementById(`${rowPrefix}${inbox.lastOpened}`);
    const target = row?.querySelector<HTMLElement>("button") ?? panel.current;
    target?.focus({ preventScroll: !row });
  }, [inbox.list.state]);
  return panel;
}

/** An inbox stays open all day: new reports come by themselves. No row moves while others are ticked. */
export function useFreshRows(inbox: InboxState, { ids }: Selection, grows?: boolean) {
  const isFree = useEffectEvent(() => ids.length === 0);
  const refresh = useEffectEvent(async () => {
    if (isFree()) await inbox.refresh(isFree, grows);
  });
  useEffect(() => askWhileVisible(() => refresh()), []);
}

/** What was searched for, which the search box need not show any more, and why anonymous reports are among the results. */
export function SearchHint({ search }: { search?: Search }) {
  if (!search || search.kind === "concern") return null;
  const asked = search.kind === "simple" ? search.word : search.asked;
  return (
    <p className="search-hint">
      <b>{asked && asked !== ALL ? asked : text("inbox_searchtitle", "Search")}</b>
      {text("inbox_searchHint", "Anonymous reports are found by what they say, never by who wrote them.")}
    </p>
  );
}

/** Tells screen readers that a list has arrived. */
export const ListStatus = ({ list }: { list: List }) => (
  <VisuallyHidden role="status">
    {list.state === "shown" && `${statusName(list.query.status)}: ${totalOf(list)}`}
  </VisuallyHidden>
);
