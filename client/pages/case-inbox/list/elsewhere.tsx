import { Button } from "@mantine/core";
import { useCallback } from "react";
import { useAnswer } from "../../../common/request/attempts";
import { text } from "../../../common/texts/labels";
import { useKind } from "../inbox-kind";
import { allStatuses, statusName } from "../statuses";
import type { InboxState } from "../use-inbox";
import { ALL, type Counts, loadWorklist } from "./worklist";

const look = { variant: "light", size: "compact-md" } as const;
const isNowhere = (found?: Counts) => allStatuses.every((status) => !found?.[status]);

/**
 * Where else a search finds something, or new reports wait, when the list in view is empty. Nobody is taken there unasked.
 */
export function Elsewhere({ inbox }: { inbox: InboxState }) {
  const { query, found } = inbox.list;
  const { hasTypeAndProject, addressOf } = useKind();
  const awaitsNew = !query.search && query.status === "New";
  const isNotHere = awaitsNew || (found && isNowhere(found));
  const looksFurther = isNotHere && hasTypeAndProject && query.projectId !== ALL;
  const { answer: inAll } = useAnswer(
    useCallback(async () => {
      if (!looksFurther) return undefined;
      return (await loadWorklist({ ...query, projectId: ALL }, [1, 1])).counts;
    }, [looksFurther, query]),
  );
  const counts = inAll ?? found;
  const word = query.search?.kind === "simple" ? query.search.word : "";
  const offers = (awaitsNew ? (["New"] as const) : allStatuses).filter((status) => counts?.[status]);
  if (offers.length === 0 || (addressOf && !word)) return null;
  return (
    <p className="elsewhere">
      {inAll && text("inbox_otherCompany", "In another company:")}
      {offers.map((status) => {
        const name = `${statusName(status)} (${counts?.[status]})`;
        return addressOf ? (
          <Button key={status} {...look} component="a" href={addressOf(status, word)}>
            {name}
          </Button>
        ) : (
          <Button key={status} {...look} onClick={() => inbox.searchIn(status, Boolean(inAll))}>
            {name}
          </Button>
        );
      })}
    </p>
  );
}
