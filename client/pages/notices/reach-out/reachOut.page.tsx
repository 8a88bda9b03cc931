/*
 * Shows the reach-out page: click charts in one panel and the active events in another. A row's
 * buttons put that event into the state of `Events`, which opens either the send dialog or the
 * statistics, and closing clears it again. Sending from here passes no custom message, so people
 * get the event's own text. The panel titles come from a separate request and appear when it is
 * answered.
 */
import { Button, NativeSelect } from "@mantine/core";
import { IconChartBar, IconSend } from "@tabler/icons-react";
import { useState } from "react";
import { type ContactMethod, contactMethods } from "../../../../contract/notices/constants";
import type { ListedEvent } from "../../../../contract/notices/events";
import { asOperation } from "../../../common/request/answer-texts";
import { useService } from "../../../common/request/use-service";
import { contextAsNumbers } from "../../../common/signed-in/user";
import { openInnerPage } from "../../../frame/inner-page";
import { namedByMenu } from "../../../frame/side-menu-entries";
import { DialogFrame } from "../../../parts/dialog-frame";
import { toOptions } from "../../../parts/form/options";
import { FormButtons } from "../../../parts/form/record-form";
import { DataGrid, rowActions } from "../../../parts/grid";
import { IconButton } from "../../../parts/icon-button";
import { ListPage, Panel } from "../../../parts/list-page";
import { Note } from "../../../parts/note";
import { EventSummary } from "../../rules/shared";
import { eventColumns } from "../event-columns";
import { ClickCharts } from "./click-charts";
import { sendToEvent } from "./sends";

/** The chosen contact method stays from one event to the next. */
function SendDialog({ event, onClose }: { event: ListedEvent | undefined; onClose(): void }) {
  // This state outlives a closed dialog because `Events` renders `SendDialog` permanently and only
  // changes its `event`. Rendering it only while an event is set would reset the method to the
  // first one each time.
  const [method, setMethod] = useState<ContactMethod>(contactMethods[0]);
  const notification = () => {
    // Closing first clears the event in the parent, but `event` here is still the one of this
    // render, so the send below has its id. The dialog does not wait for the answer: `sendToEvent`
    // reports the outcome in a message of its own.
    onClose();
    if (event) void sendToEvent(event.eventNotificationId, method);
  };
  // The event doubles as the open flag: undefined means closed, which is why its fields are read
  // with `?.`. The select's index is looked up in `contactMethods`, so its options must keep the
  // order of that list.
  return (
    <DialogFrame id="event_notification" title="Event Notification" opened={Boolean(event)} onClose={onClose}>
      <Note>{event?.eventName}</Note>
      <NativeSelect
        id="contactMethod"
        label="Contact Method:"
        mt="sm"
        data={toOptions(contactMethods, ({ methodId, methodCode }) => [methodId, methodCode])}
        value={method.methodId}
        onChange={({ currentTarget }) => setMethod(contactMethods[currentTarget.selectedIndex] ?? method)}
      />
      <FormButtons>
        <Button variant="default" onClick={onClose}>
          Cancel
        </Button>
        <Button onClick={notification}>Send</Button>
      </FormButtons>
    </DialogFrame>
  );
}

/**
 * The `userId` of -1 must come after the spread, or the signed-in user's id would replace it. The
 * custom message form asks for its events with the same body.
 */
function Events() {
  const name = "getEventNotificationList";
  const list = useService(
    "restEventNotifyWsUrl",
    name,
    { ...contextAsNumbers(), userId: -1 },
    asOperation(name),
  );
  // One state for each dialog, holding the row it was opened for, or undefined while it is closed.
  const [sending, setSending] = useState<ListedEvent>();
  const [summary, setSummary] = useState<ListedEvent>();
  const actions = rowActions<ListedEvent>({
    moreCount: 2,
    more: (row) => (
      <>
        <IconButton
          icon={IconSend}
          label="Send Notification"
          subject={row.eventName}
          onClick={() => setSending(row)}
        />
        <IconButton
          icon={IconChartBar}
          label="View Statistics"
          subject={row.eventName}
          onClick={() => setSummary(row)}
        />
      </>
    ),
  });
  // Inactive events are filtered out here, after the answer, so an answer full of inactive ones
  // shows the empty text. Rows are keyed by `eventId`, whereas sending uses `eventNotificationId`:
  // the two are different fields and not interchangeable.
  return (
    <>
      <DataGrid
        label="Events"
        query={list}
        rows={(answer) => answer.eventNotifications.filter(({ active }) => active === "Y")}
        rowKey={(row) => row.eventId}
        pageSize={5}
        texts={{ empty: "No Record(s) Found" }}
        columns={[...eventColumns({ type: "Risk", email: "EMAIL" }), actions]}
      />
      <SendDialog event={sending} onClose={() => setSending(undefined)} />
      <EventSummary event={summary} onClose={() => setSummary(undefined)} />
    </>
  );
}

function ReachOut() {
  const body = {
    pageConfigTitleId: -1,
    projectGroupId: -1,
    pageName: "ReachOut",
    projectId: contextAsNumbers().projectId,
  };
  // An empty list stands in until the titles are loaded or if they fail to load, so the panels are
  // drawn without waiting for them.
  const titles =
    useService("restConfigureTitleWsUrl", "loadConfigPageTitles", body).data?.configurePage ?? [];
  // Without a row for the code this gives undefined rather than an empty span, and the panel gets
  // no title.
  const title = (code: string, id: string) => {
    const row = titles.find(({ titleCode }) => titleCode === code);
    return row && <span id={id}>{row.titleDisplay}</span>;
  };
  return (
    <ListPage {...namedByMenu("Reach Out")}>
      <Panel title={title("Main", "reachoutSuccessStatistics")}>
        <ClickCharts titles={titles} />
      </Panel>
      <Panel title={title("Main1", "reachoutEventList")}>
        <Events />
      </Panel>
    </ListPage>
  );
}

openInnerPage(<ReachOut />, "Orvix - Reachout");
