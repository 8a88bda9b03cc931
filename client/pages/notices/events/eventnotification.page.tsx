/*
 * Joins the event list and the event editor around one form. The list reports which event to show,
 * the page turns it into form values, and the form's eventId goes back to the list as the current
 * row. Unsaved changes take precedence: while the form is dirty, events offered by a redrawn list
 * are ignored, whereas a user's click on edit or add replaces the form's content.
 */
import { useForm } from "@mantine/form";
import type { ListedEvent } from "../../../../contract/notices/events";
import { openInnerPage } from "../../../frame/inner-page";
import { focusField, openRecord } from "../../../parts/form/record-form";
import { ListPage, Panel } from "../../../parts/list-page";
import { EventEditor, validateEvent } from "./event-editor";
import { EventList } from "./event-list";
import { newEvent, startingEvent, valuesOf } from "./event-record";
import { usePickLists } from "./pick-lists";

function EventNotifications() {
  const lists = usePickLists();
  const form = useForm({
    initialValues: startingEvent(),
    // The lists are passed in because picks can only be checked once they are resolved against
    // them.
    validate: (values) => validateEvent(values, lists),
  });
  // Without an event the form gets a new one and the history entry's eventId becomes undefined;
  // the entry's other state is kept.
  const open = (event?: ListedEvent) => {
    // A step back from another page opens it again.
    history.replaceState({ ...history.state, eventId: event?.eventId }, "");
    openRecord(form, event ? valuesOf(event) : newEvent());
  };
  const edit = (event?: ListedEvent) => {
    // Opening comes before the dirty mark, so that the mark applies to the record just put in.
    open(event);
    // No list that arrives later puts another event in place of a new one.
    if (!event) form.setDirty({ eventId: true });
    focusField("riskId");
  };
  return (
    <ListPage
      title="Event Notification List"
      breadcrumb={["Orvix", "Event Notification"]}
      add={{ label: "Add New Event", onClick: () => edit() }}
    >
      <EventList
        currentId={form.values.eventId}
        onEdit={edit}
        onDrawn={(event) => form.isDirty() || open(event)}
      />
      <Panel title="Event Notification Details">
        <EventEditor form={form} lists={lists} />
      </Panel>
    </ListPage>
  );
}

openInnerPage(<EventNotifications />, "Orvix - Event Notification");
