/*
 * Offers the people whose inbox the signed-in user can look into, and switches the inbox to the
 * chosen one. The choice is not held here: it is read from the inbox's query and changed through
 * inbox.show. A choice by hand and the fallback for a person who is no longer listed both go
 * through show, but only the first is tracked.
 */
import { NativeSelect } from "@mantine/core";
import { useCallback, useEffect } from "react";
import { track } from "../../common/analytics";
import { useAnswer } from "../../common/request/attempts";
import { currentUser } from "../../common/signed-in/user";
import { session } from "../../common/stores";
import { text } from "../../common/texts/labels";
import { loadReportTo } from "./choices";
import { useKind } from "./inbox-kind";
import type { InboxState } from "./use-inbox";
import { ALL, requestFields } from "./worklist";

/** Managers look into the inbox of those who report to them. */
export function ReportToList({ inbox }: { inbox: InboxState }) {
  const { projectId, userId } = inbox.list.query;
  // ALL stands for this id in the drop-down: show swaps it for the id on the way to the query, and
  // the field's value swaps it back.
  const own = requestFields().userId;
  const { answer: people } = useAnswer(useCallback(() => loadReportTo(projectId, own), [projectId, own]));
  const { userName, userTypeCode } = currentUser();
  const { keepsReportTo, labels } = useKind();
  const show = (chosen: string) => {
    // Kept as chosen, so ALL is stored as such and not as the user's own id.
    if (keepsReportTo) session.set("globalteacherSelected", chosen);
    void inbox.show({ userId: chosen === ALL ? own : chosen });
  };
  // Not true before the list has arrived, so that a kept choice is not dropped while it loads. An
  // empty list counts as gone, since every holds for it.
  const isGone = people && userId !== own && people.every(({ value }) => value !== userId);
  // biome-ignore lint/correctness/useExhaustiveDependencies: once, when a kept choice is no longer offered
  useEffect(() => {
    if (isGone) show(ALL);
  }, [isGone]);
  // This return has to stay below the hooks, which must run in the same order on each render. So
  // the fallback above also works where no list is shown.
  if (userTypeCode !== "HM" || !people?.length) return null;
  const choose = (chosen: string) => {
    track("inboxPageSpeakerChanged", { "Speaker Id": chosen });
    show(chosen);
  };
  return (
    <div id="teacherComboLI">
      <NativeSelect
        id="selReportToList"
        label={<span id="lblTeacher">{text(...labels.reportTo)}</span>}
        data={[{ value: ALL, label: userName }, ...people]}
        value={userId === own ? ALL : userId}
        onChange={(event) => choose(event.currentTarget.value)}
      />
    </div>
  );
}
