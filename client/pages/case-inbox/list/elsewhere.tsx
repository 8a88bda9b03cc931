import { Button } from "@mantine/core";
import { useEffect, useState } from "react";
import { text } from "../../../common/texts/labels";
import { useKind } from "../inbox-kind";
import { allStatuses, type Status, statusName } from "../statuses";
import type { InboxState } from "../use-inbox";
import type { List } from "./use-worklist";
import { ALL, loadWorklist, type Query } from "./worklist";

const look = { variant: "light", size: "compact-sm" } as const;
type Found = List["counts"];
const isNowhere = (found: Found) => allStatuses.every((status) => !found?.[status]);

/** What the other companies have of it. It looks again whenever the list does. */
function useOtherCompanies({ list, projects }: InboxState, isWanted: boolean) {
  const { query, state, counts, found } = list;
  const hasSeveral = (projects.data?.projects.length ?? 0) > 1;
  const looks = isWanted && hasSeveral && query.projectId !== ALL;
  const [others, setOthers] = useState<{ query: Query; found: Found }>();
  const here = state === "shown" ? (found ?? counts) : undefined;
  useEffect(() => {
    if (!looks || !here) return;
    let isLatest = true;
    const less = (all: number, status: Status) => Math.max(0, all - (here[status] ?? 0));
    loadWorklist({ ...query, projectId: ALL }, [1, 1], "silent")
      .then(({ counts: all }) => {
        const found = Object.fromEntries(allStatuses.map((status) => [status, less(all[status], status)]));
        if (isLatest) setOthers({ query, found });
      })
      // The next look is soon enough.
      .catch(() => {});
    return () => {
      isLatest = false;
    };
  }, [looks, query, here]);
  return { looks, others: looks && others?.query === query ? others.found : undefined };
}

/**
 * Where else new or pending reports wait, or a search finds something when the list in view is empty. Nobody is taken there
 * unasked.
 */
export function Elsewhere({ inbox, isAboveRows }: { inbox: InboxState; isAboveRows?: boolean }) {
  const { query, found } = inbox.list;
  const { addressOf } = useKind();
  // Reporters answer under "Pending".
  const awaits = !query.search && (query.status === "New" || query.status === "Pending");
  const { looks, others } = useOtherCompanies(inbox, awaits || (Boolean(found) && isNowhere(found)));
  const counts = others ?? found;
  const word = query.search?.kind === "simple" ? query.search.word : "";
  const offers = (awaits ? [query.status] : allStatuses).filter((status) => counts?.[status]);
  // The answer comes after the rows, and must not move them.
  if (isAboveRows && looks && offers.length === 0) return <p className="elsewhere" />;
  if (offers.length === 0 || (addressOf && !word)) return null;
  return (
    <p className="elsewhere">
      {others && text("inbox_otherCompany", "In another company:")}
      {offers.map((status) => {
        const name = `${statusName(status)} (${counts?.[status]})`;
        return addressOf ? (
          <Button key={status} {...look} component="a" href={addressOf(status, word)}>
            {name}
          </Button>
        ) : (
          <Button key={status} {...look} onClick={() => inbox.searchIn(status, Boolean(others))}>
            {name}
          </Button>
        );
      })}
    </p>
  );
}
