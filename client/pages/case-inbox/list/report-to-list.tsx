/*
 * Offers a manager a select box of people and shows the inbox of the one chosen. The choice is not
 * kept here: it goes into the list's query through inbox.show and is read back from there as
 * userId. The manager's own id in the query stands for nobody chosen and appears in the box as
 * ALL.
 */
import { NativeSelect } from "@mantine/core";
import { useEffect } from "react";
import { track } from "../../../common/analytics";
import { useService } from "../../../common/request/use-service";
import { currentUser, isManagerLoggedIn } from "../../../common/signed-in/user";
import { session } from "../../../common/stores";
import { text } from "../../../common/texts/labels";
import { toOptions, withPlaceholder } from "../../../parts/form/options";
import { QueryError } from "../../../parts/not-loaded";
import { useKind } from "../inbox-kind";
import type { InboxState } from "../use-inbox";
import { ALL, requestFields } from "./worklist";

/** Managers look into the inbox of those who report to them. */
export function ReportToList({ inbox }: { inbox: InboxState }) {
  const { projectId, userId } = inbox.list.query;
  const { userId: own, clientId } = requestFields();
  // Asks with the manager's own id, not the chosen userId, so looking into someone's inbox does
  // not change who is offered.
  const query = useService(
    "restVoxtrelWorkListWsUrl",
    "loadReportoUserList",
    isManagerLoggedIn() ? { projectId, userId: own, clientId } : undefined,
  );
  // Stays undefined until the answer is there, which keeps isGone from being true too early.
  const people =
    query.data && toOptions(query.data.reportToList, (user) => [user.reportToId, user.reportToName]);
  const { remembersReportTo, labels } = useKind();
  const show = (chosen: string) => {
    if (remembersReportTo) session.set("globalteacherSelected", chosen);
    void inbox.show({ userId: chosen === ALL ? own : chosen });
  };
  // An empty answer counts as gone too, since every() is true for an empty array.
  const isGone = people && userId !== own && people.every(({ value }) => value !== userId);
  // biome-ignore lint/correctness/useExhaustiveDependencies: once, when the chosen person is no longer offered
  useEffect(() => {
    // Calls show and not choose, so this reset is not tracked as a choice of the user.
    if (isGone) show(ALL);
  }, [isGone]);
  if (!people?.length) return <QueryError of={query} />;
  const choose = (chosen: string) => {
    track("inboxPageSpeakerChanged", { "Speaker Id": chosen });
    show(chosen);
  };
  return (
    <div id="teacherComboLI">
      <NativeSelect
        id="selReportToList"
        label={<span id="lblTeacher">{text(...labels.reportTo)}</span>}
        data={withPlaceholder(currentUser().userName, people)}
        value={userId === own ? ALL : userId}
        onChange={(event) => choose(event.currentTarget.value)}
      />
    </div>
  );
}
