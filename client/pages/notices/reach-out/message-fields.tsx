/*
 * Draws the custom reach-out form: whom to send to, by which channel, and the message text. No
 * state is kept here. Values are read from `draft`, and each change goes back through one of its
 * setters, so the next render shows what the hook made of it. The recipient field depends on the
 * mode: one event for a group, several people otherwise.
 */
import { Group, NativeSelect, Radio } from "@mantine/core";
import { maxMessageLength } from "../../../../contract/notices/constants";
import { text } from "../../../common/texts/labels";
import { LongText } from "../../../parts/form/long-text";
import { MultiChoice } from "../../../parts/form/multi-choice";
import { toOptions } from "../../../parts/form/options";
import { Fields } from "../../../parts/form/record-form";
import { QueryError } from "../../../parts/not-loaded";
import { inactiveRulesOf } from "../event-columns";
import type { CustomMessage } from "./use-custom-message";

type Option = [id: string, label: string];

/** Two radio buttons for one flag. */
function RadioPair({
  name,
  label,
  options,
  isSecond,
  onChange,
}: {
  name: string;
  label: string;
  options: [Option, Option];
  isSecond: boolean;
  onChange(isSecond: boolean): void;
}) {
  // The radio values are the positions of the options, "0" and "1", so the order of `options`
  // carries the meaning: swapping the pair inverts the flag that `onChange` reports.
  return (
    <Radio.Group
      name={name}
      label={label}
      value={isSecond ? "1" : "0"}
      onChange={(value) => onChange(value === "1")}
    >
      <Group mt={6}>
        {options.map(([id, text], i) => (
          <Radio key={id} id={name + id} label={text} value={String(i)} />
        ))}
      </Group>
    </Radio.Group>
  );
}

function Recipients({ draft }: { draft: CustomMessage }) {
  const { list, events, event } = draft;
  if (list.error) return <QueryError of={list} />;
  // `list` is the query of the current mode. In group mode the line below the select tells the
  // chosen event's inactive rules, or, once the list is there without an event, that none is
  // active. While it loads, `list.data` is undefined and nothing is claimed.
  return draft.isGroup ? (
    <NativeSelect
      id="reachoutGroupList"
      label="Event"
      data={toOptions(events, ({ eventNotificationId, eventName }) => [eventNotificationId, eventName])}
      value={event?.eventNotificationId ?? ""}
      description={
        event ? inactiveRulesOf(event) : list.data && text("reachOut_noEvents", "There are no active events.")
      }
      onChange={({ currentTarget }) => draft.setEvent(Number(currentTarget.value))}
    />
  ) : (
    <MultiChoice
      id="reachoutGroupList"
      label="People"
      searchable
      selectAll="All members"
      isLoading={list.isLoading}
      options={draft.people}
      value={draft.poiIds}
      onChange={draft.setPeople}
    />
  );
}

/**
 * The first pair asks "is it people?" while `setMode` takes "is it a group?", hence the two
 * negations: choosing "Recipient(s)" reports true and calls `setMode(false)`. A change of mode
 * starts a blank draft, so picked people, typed text and the e-mail choice are dropped.
 */
export const MessageFields = ({ draft }: { draft: CustomMessage }) => (
  <Fields>
    <RadioPair
      name="rdoReachoutListType"
      label="Send To"
      options={[
        ["Event", "Recipient(s) Group"],
        ["POI", "Recipient(s)"],
      ]}
      isSecond={!draft.isGroup}
      onChange={(isPeople) => draft.setMode(!isPeople)}
    />
    <Recipients draft={draft} />
    <RadioPair
      name="rdoNotificationType"
      label="Notification Type"
      options={[
        ["Sms", "SMS"],
        ["Email", "E-Mail"],
      ]}
      isSecond={draft.isEmail}
      onChange={draft.setEmail}
    />
    <LongText
      id="notificationMessage"
      label="Message Text"
      required
      rows={10}
      maxLength={maxMessageLength}
      value={draft.message}
      onChange={(event) => draft.type(event.currentTarget.value)}
    />
  </Fields>
);
