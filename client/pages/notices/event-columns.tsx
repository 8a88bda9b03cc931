/*
 * Defines the grid columns that describe an event, for lists that add their own actions after
 * them. searchedColumns holds the plain text columns, and eventColumns puts the message icons and
 * resolution options behind them. The words for type and email come from the caller, so that each
 * list can use its own.
 */
import { IconMail, IconMessage, IconPhone } from "@tabler/icons-react";
import type { ListedEvent } from "../../../contract/notices/events";
import { onShowMsgDialog } from "../../common/screen/dialogs";
import type { Column } from "../../parts/grid";
import { IconButton } from "../../parts/icon-button";
import { Note } from "../../parts/note";
import classes from "./notices.module.css";

/** Each text is the hint of its icon. A click shows it too, since a finger cannot hover. */
function Messages({ event, emailWord }: { event: ListedEvent; emailWord: string }) {
  // The order here is the order of the icons. An event without one of the texts still gets that
  // icon, only in gray, so the icons line up from row to row.
  const hints = [
    [IconMessage, "SMS", event.message],
    [IconMail, emailWord, event.message2],
    [IconPhone, "IVR", event.message3],
  ] as const;
  return (
    <span className={classes.icons}>
      {hints.map(([icon, kind, message]) => (
        <IconButton
          key={kind}
          icon={icon}
          label={`${kind}: ${message}`}
          color={message ? undefined : "var(--mantine-color-gray-5)"}
          onClick={() => onShowMsgDialog(`${kind}: ${message}`)}
        />
      ))}
    </span>
  );
}

/** Such a rule selects nobody, and excludes nobody. */
export const inactiveRulesOf = ({ inactiveRules }: ListedEvent) =>
  inactiveRules && `Inactive rule: ${inactiveRules}`;

/**
 * Exported apart from eventColumns so that the text columns can be used without the icons and
 * resolutions.
 */
export const searchedColumns = (typeWord: string) => [
  { header: typeWord, value: (row: ListedEvent) => row.riskName, minWidth: 100, stays: false },
  { header: "Customer Segment", value: (row: ListedEvent) => row.customerGroup, minWidth: 120 },
  {
    header: "Event",
    // The value is the bare name, without the note about inactive rules that the cell adds.
    value: (row: ListedEvent) => row.eventName,
    cell: (row: ListedEvent) => (
      <>
        {row.eventName}
        {row.inactiveRules && <Note>{inactiveRulesOf(row)}</Note>}
      </>
    ),
    minWidth: 120,
    stays: true,
  },
  { header: "Escalation Method", value: (row: ListedEvent) => row.escHeaderName ?? "", minWidth: 120 },
];

/** What both lists of events show before their actions. */
export const eventColumns = (words: { type: string; email: string }): Column<ListedEvent>[] => [
  ...searchedColumns(words.type),
  { header: "Message", cell: (row) => <Messages event={row} emailWord={words.email} />, narrow: true },
  { header: "Resolution Option(s)", value: (row) => row.resolutionNames, minWidth: 120 },
];
