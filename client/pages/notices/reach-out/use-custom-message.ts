import { useMemo, useState } from "react";
import { contactMethods } from "../../../../contract/notices/constants";
import type { Answer } from "../../../../contract/subjects";
import { asOperation } from "../../../common/request/answer-texts";
import { useService } from "../../../common/request/use-service";
import { contextAsNumbers } from "../../../common/signed-in/user";

const [email, sms] = contactMethods;

type Listed = Answer<"restConfigurationWsUrl", "getPoiList">["poi"] & {};

function labelOf({ firstName, lastName, outsider, mark }: Listed[number]) {
  const remark = [outsider, mark].filter(Boolean).join(" ");
  return `${firstName} ${lastName}${remark && ` (${remark})`}`;
}

interface Draft {
  /** Missing until it is chosen: it is a group where there is an event. */
  isGroup?: boolean;
  isEmail: boolean;
  /** Missing until one is chosen: the first active event then counts. */
  eventId?: number;
  poiIds: string[];
  /** Missing while the message is the chosen event's own text. */
  typed?: string;
}

const blank = (isGroup?: boolean): Draft => ({ isGroup, isEmail: false, poiIds: [] });

/** The state of the custom reach-out form, and the list that its mode offers. */
export function useCustomMessage() {
  const [draft, setDraft] = useState(blank());
  const { isEmail } = draft;
  const anybody = { ...contextAsNumbers(), userId: -1 };
  const eventList = useService(
    "restEventNotifyWsUrl",
    "getEventNotificationList",
    draft.isGroup === false ? undefined : anybody,
    asOperation("getEventNotificationList"),
  );
  const events = eventList.data?.eventNotifications.filter(({ active }) => active === "Y") ?? [];
  const isGroup = draft.isGroup ?? (!eventList.data || events.length > 0);
  const allRows = { ...anybody, fromPageNumber: 1, toPageNumber: 9999999 };
  const poiList = useService(
    "restConfigurationWsUrl",
    "getPoiList",
    isGroup ? undefined : allRows,
    asOperation("getPoiList"),
  );
  const people = useMemo(
    () =>
      (poiList.data?.poi ?? [])
        .filter(({ active }) => active === "Y")
        .map((row) => ({ value: String(row.poiId), label: labelOf(row), isOnlyPicked: row.outsider !== "" })),
    [poiList.data],
  );
  // Somebody who was picked may have been deactivated since.
  const listed = new Set(people.map(({ value }) => value));
  const poiIds = poiList.data ? draft.poiIds.filter((id) => listed.has(id)) : draft.poiIds;
  const event = isGroup
    ? (events.find((one) => one.eventNotificationId === draft.eventId) ?? events[0])
    : undefined;
  return {
    isGroup,
    isEmail,
    poiIds,
    events,
    event,
    people,
    list: isGroup ? eventList : poiList,
    method: isEmail ? email : sms,
    message: draft.typed ?? (isEmail ? event?.message2 : event?.message) ?? "",
    setMode: (group: boolean) => setDraft(blank(group)),
    setEvent: (eventId: number) => setDraft({ ...blank(true), eventId }),
    setPeople: (ids: string[]) => setDraft({ ...draft, poiIds: ids }),
    // Only an event has another text to offer: what was written for picked people stays.
    setEmail: (chosen: boolean) =>
      setDraft({ ...draft, isEmail: chosen, typed: isGroup ? undefined : draft.typed }),
    type: (typed: string) => setDraft({ ...draft, typed }),
  };
}
export type CustomMessage = ReturnType<typeof useCustomMessage>;
