/*
 * Draws one case of a worklist as a list item: a tick box where the status has one, then a single
 * button that holds who reported, what and when. The row keeps no state. Ticking and opening go up
 * through onChoose and onOpen, and the choice comes back down as isChosen. The small marks return
 * null when they have nothing to show, so the row can place them without conditions.
 */
import { Checkbox } from "@mantine/core";
import { IconMessage, IconMessageFilled, IconMoodSad, IconMoodSmile } from "@tabler/icons-react";
import { isStakeholder } from "../../../common/signed-in/user";
import { text, withColon } from "../../../common/texts/labels";
import { excerpt, type Status, statuses, type WorklistRow } from "../statuses";

function TypeMark({ type }: { type: WorklistRow["categoryType"] }) {
  // Stakeholders get no mark on a positive case, though a negative one is still marked for them.
  if (type === "Positive" && isStakeholder()) return null;
  const name =
    type === "Positive"
      ? text("positiveCategory", "Positive Category")
      : text("negativeCategory", "Negative Category");
  const Face = type === "Positive" ? IconMoodSmile : IconMoodSad;
  return (
    <span className="type-mark" data-type={type} title={name}>
      <Face size={19} stroke={1.8} role="img" aria-label={name} />
    </span>
  );
}

/** A conversation; the filled bubble stands for one with something unread. */
export function TalkMark({ row, status }: { row: WorklistRow; status: Status }) {
  // The status supplies the rule for its rows: a falsy mark draws nothing, "unread" gives the
  // filled bubble, and any other mark the outlined one.
  const mark = statuses[status].marker(row);
  if (!mark) return null;
  const isUnread = mark === "unread";
  const Bubble = isUnread ? IconMessageFilled : IconMessage;
  const name = isUnread ? text("inbox_unread", "Unread message") : text("inbox_student_heading", "Messages");
  return (
    <span className="talk-mark" data-mark={mark} title={name}>
      <Bubble size={17} role="img" aria-label={name} />
    </span>
  );
}

/** The reporter has asked for a higher level, and when. */
export function EscalationMark({ row }: { row: WorklistRow }) {
  // An empty string means the case was not escalated; ListView tests the same field to decide on
  // showsProject.
  if (!row.escalatedOn) return null;
  return (
    <span className="escalation-mark">
      {withColon(text("inbox_escalated", "Escalated"))} {row.escalatedOn}
    </span>
  );
}

interface Props {
  row: WorklistRow;
  status: Status;
  showsProject: boolean;
  isChosen: boolean;
  onChoose(): void;
  onOpen(): void;
}

export function InboxRow({ row, status, showsProject, isChosen, onChoose, onOpen }: Props) {
  const { ids } = statuses[status];
  // The id of the item is what useRowFocus looks up to give the focus back, and it then takes the
  // first button inside. The tick box stands beside that button rather than in it, so ticking does
  // not open the case.
  return (
    <li id={`${ids.row}${row.voxtrelId}`} className="inbox-row" data-chosen={isChosen || undefined}>
      {ids.check && (
        <label className="inbox-check" htmlFor={`${ids.check}${row.voxtrelId}`}>
          <Checkbox
            id={`${ids.check}${row.voxtrelId}`}
            name={ids.check}
            value={row.voxtrelId}
            checked={isChosen}
            onChange={onChoose}
            aria-label={`#${row.voxtrelId} ${row.studentFullName}`}
          />
        </label>
      )}
      <button type="button" className="inbox-open" onClick={onOpen}>
        <span className="inbox-who">
          <TypeMark type={row.categoryType} />
          <b>{row.studentFullName}</b>
          <TalkMark row={row} status={status} />
        </span>
        <span className="inbox-what">
          <span className="inbox-subject">
            {row.categoryName}, {row.incidentLocationName}
          </span>
          <span className="inbox-excerpt" dir="auto">
            {excerpt(row.studentComment, status) || text("inbox_imagevideo", "IMAGE/PDF")}
          </span>
          {showsProject && (
            <span className="inbox-project">
              {text("default_ClientRealName", "Company Name")} : {row.projectName}
            </span>
          )}
          <EscalationMark row={row} />
        </span>
        <span className="inbox-when">{row.voxtrelOn}</span>
      </button>
    </li>
  );
}
