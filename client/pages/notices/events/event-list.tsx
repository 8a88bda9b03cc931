/*
 * Shows the events in a searchable grid and decides which of them the editor should hold. The rows
 * pass through the column search first and the inactive filter second. Whenever the answer, the
 * search result or the filter changes, an effect picks one event and reports it through onDrawn; a
 * user's click goes through onEdit instead. A save elsewhere on the page is noticed by
 * subscription, and the ids known before it are kept so that the new event can be recognised in
 * the next answer.
 */
import { IconCalendarClock, IconCalendarEvent, IconChartBar } from "@tabler/icons-react";
import { type ReactNode, useEffect, useEffectEvent, useRef, useState } from "react";
import type { ListedEvent } from "../../../../contract/notices/events";
import { isReopened } from "../../../common/navigation/back";
import { asOperation, operationFailed } from "../../../common/request/answer-texts";
import { save, saved } from "../../../common/request/save";
import { useService } from "../../../common/request/use-service";
import { confirmation } from "../../../common/screen/dialogs";
import { contextAsNumbers } from "../../../common/signed-in/user";
import { DataGrid, rowActions, useColumnSearch, useInactiveFilter } from "../../../parts/grid";
import { IconButton } from "../../../parts/icon-button";
import { Panel } from "../../../parts/list-page";
import { EventSummary } from "../../rules/shared";
import { eventColumns, searchedColumns } from "../event-columns";

const root = "restEventNotifyWsUrl";

/**
 * Asks for confirmation and then sends the row's present state, not the wanted one. A row with "Y"
 * asks to deactivate, sends "Y" and reports "inactivated". Any value other than "Y" goes out as
 * "N".
 */
function inActivateEvent({
  eventId,
  eventNotificationId,
  eventName,
  reachoutPercentage,
  active,
}: ListedEvent) {
  const [verb, done] = active === "Y" ? ["deactivate", "inactivated"] : ["activate", "activated"];
  const body = {
    ...contextAsNumbers(),
    eventId,
    eventNotificationId,
    reachoutPercentage,
    active: active === "Y" ? "Y" : "N",
  } as const;
  return save(root, "statusUpdateEventNotification", body, {
    ask: confirmation(`Do you want to ${verb} the '${eventName}'`, "activaInactiveConfirmMsg"),
    // The server's own flag decides between the success and the refused text.
    isSuccess: (answer) => answer.modifyStatus === true,
    texts: {
      100: `Event ${done} successfully.`,
      refused: `Event not ${done}.`,
      failure: operationFailed("statusUpdateEventNotification"),
    },
  });
}

/**
 * The list owns neither the open event nor the form. A currentId of 0 means that no stored event
 * is open.
 */
interface Props {
  currentId: number;
  onEdit(event: ListedEvent): void;
  /** Gets the event that was open, or else the last, whenever the list is drawn anew, or nothing where it is not shown. */
  onDrawn(event?: ListedEvent): void;
}

/**
 * Builds the last grid column. The search icon is passed in because its state belongs to the list,
 * but it sits in this column's header beside the link to the scheduled jobs.
 */
function actions(
  edit: (event: ListedEvent) => void,
  onSummary: (event: ListedEvent) => void,
  searchIcon: ReactNode,
) {
  return rowActions<ListedEvent>({
    header: (
      <>
        <IconButton
          icon={IconCalendarClock}
          label="Event Schedule Jobs"
          onClick={() => location.assign("scheduler")}
        />
        {searchIcon}
      </>
    ),
    name: (row) => row.eventName,
    edit,
    toggle: { isActive: (row) => row.active === "Y", onClick: inActivateEvent },
    moreCount: 2,
    // Statistics open within the list through onSummary, while scheduling leaves for another page.
    more: (row) => (
      <>
        <IconButton
          icon={IconChartBar}
          label="View Statistics"
          subject={row.eventName}
          onClick={() => onSummary(row)}
        />
        <IconButton
          icon={IconCalendarEvent}
          label="Schedule Event"
          subject={row.eventName}
          onClick={() => location.assign("scheduler_event")}
        />
      </>
    ),
  });
}

export function EventList({ currentId, onEdit, onDrawn }: Props) {
  const [summary, setSummary] = useState<ListedEvent>();
  // Only the first request leaves the inactive events out.
  const [active, setActive] = useState("Y");
  // The userId must follow the spread, because it replaces the signed-in user's id with -1. Since
  // active is part of the body, changing that state changes the request.
  const body = { ...contextAsNumbers(), userId: -1, active };
  const list = useService(root, "getEventNotificationList", body, {
    keepPrevious: true,
    ...asOperation("getEventNotificationList"),
  });
  const events = list.data?.eventNotifications;

  /** Of the events before a save. */
  const knownIds = useRef<number[]>(undefined);
  // Runs after a save and remembers the ids that were listed until then. Asking for all events
  // from here on keeps one that was just deactivated in the answer. As an effect event it reads
  // the current events without subscribing anew.
  const onSaved = useEffectEvent(() => {
    setActive("-1");
    knownIds.current = events?.map(({ eventId }) => eventId);
  });
  // What subscribe returns is handed to React as the cleanup, and the empty dependency list keeps
  // one subscription for the life of the list.
  useEffect(() => saved.subscribe(onSaved), []);

  const { icon, bar, filter, clear } = useColumnSearch(searchedColumns("Type"), "some", "Search rule");
  const found = filter(events ?? []);

  const { showsInactive, isShown, checkbox } = useInactiveFilter({
    label: "Show Inactive Event Notification",
    // While the first request, limited to active events, is in force, a change of the box widens
    // it. After that the state is already "-1" and setting it again would do nothing, so the list
    // is reloaded instead.
    onChange: () => (active === "Y" ? setActive("-1") : list.reload()),
  });

  // Looks first for an event that a save added. With known ids 4 and 7 and an answer of 4, 7 and
  // 9, event 9 is the added one if it is active. Without remembered ids nothing counts as added,
  // because undefined is not equal to false.
  const openOne = useEffectEvent(() => {
    const isAdded = ({ eventId, active }: ListedEvent) =>
      active === "Y" && knownIds.current?.includes(eventId) === false;
    const added = events?.find(isAdded);
    // Forgetting the ids before the search is cleared matters: clearing changes the found rows,
    // the effect runs again, and that second run must go on to open an event.
    if (added) knownIds.current = undefined;
    // A search that hides the new event ends: nothing else would show it as stored.
    if (added && !found.includes(added)) return clear();
    // The open event comes first, then the one kept in the history entry when the page is
    // reopened, then the last row found. An id that is not among the found rows also leads to the
    // last row.
    const openId = currentId || (isReopened() && history.state?.eventId);
    const event = found.find(({ eventId }) => eventId === openId) ?? found.at(-1);
    // An event hidden by the inactive filter is reported as undefined, which empties the editor.
    // If no row was found at all, nothing is reported and the editor stays as it is.
    if (event) onDrawn(isShown(event) ? event : undefined);
  });
  // The filtered rows may be a new array on each render, so the effect compares their ids as one
  // string, such as "4,7,9".
  const foundIds = found.map(({ eventId }) => eventId).join();
  // biome-ignore lint/correctness/useExhaustiveDependencies: each new answer and each search opens one.
  useEffect(() => void openOne(), [events, foundIds, showsInactive]);

  return (
    <Panel id="divGridData">
      <DataGrid
        label="Event Notification List"
        query={list}
        rows={() => found.filter(isShown)}
        rowKey={(row) => row.eventId}
        current={currentId}
        pageSize={6}
        toolbar={
          <>
            {bar}
            {checkbox}
          </>
        }
        columns={[...eventColumns({ type: "Type", email: "Email" }), actions(onEdit, setSummary, icon)]}
      />
      <EventSummary event={summary} onClose={() => setSummary(undefined)} />
    </Panel>
  );
}
