/*
 * Draws the list side of the inbox: the search box, a note about an address to confirm, the rows,
 * and what stands in their place when there are none. It keeps no data of its own. The state and
 * its changes come from the `list` object of the inbox hook, and `kind` decides on column heads
 * and marking. Typing goes back into `list` through `type`, `releaseKey` and `clearSearch`, and a
 * pressed row goes to the parent through `onOpen`.
 */
import { CloseButton, TextInput, VisuallyHidden } from "@mantine/core";
import { IconChevronRight, IconSearch } from "@tabler/icons-react";
import { useEffect, useRef } from "react";
import type { InboxRow } from "../../../../contract/concerns";
import { maxLength } from "../../../../contract/limits";
import { onReturn } from "../../../common/request/while-visible";
import { text, withColon } from "../../../common/texts/labels";
import { NotLoaded } from "../../../parts/not-loaded";
import { EmptyState, Note } from "../../../parts/note";
import type { InboxKind } from "./inbox-kinds";
import type { InboxList as List } from "./use-inbox-list";
import { isNotice } from "./use-thread";

/**
 * A notice has no place to name, so its category stands alone; a concern reads like "Gym,
 * Bullying". The heading of an opened conversation uses this too.
 */
export const titleOf = (row: InboxRow) =>
  isNotice(row) ? row.categoryName : `${row.incidentLocationName}, ${row.categoryName}`;

/**
 * The inbox looks up this id in the page to give the focus back to a row after its conversation is
 * closed, so the row's button must carry exactly this value.
 */
export const rowId = ({ voxtrelId }: InboxRow) => `message${voxtrelId}`;

function SearchBox({ list }: { list: List }) {
  // One keystroke can reach the list twice: `type` gets the changed text and whether it was
  // pasted, then `releaseKey` gets the text with the key that was let go. The `in` test comes
  // first because not each change event has an `inputType`.
  const { search, type, releaseKey, clearSearch } = list;
  const box = useRef<HTMLInputElement>(null);
  return (
    <TextInput
      ref={box}
      id="txtSearchWord"
      aria-label={text("default_search", "Search")}
      placeholder={text("default_search", "Search")}
      size="md"
      maxLength={maxLength.search}
      leftSection={<IconSearch size={19} stroke={1.7} />}
      rightSection={
        search.trim() && (
          <CloseButton
            id="closeImg"
            aria-label={text("messages_clearSearch", "Clear the search")}
            onClick={() => {
              // The button goes with the last character.
              box.current?.focus();
              clearSearch();
            }}
          />
        )
      }
      value={search}
      onChange={({ currentTarget, nativeEvent }) =>
        type(currentTarget.value, "inputType" in nativeEvent && nativeEvent.inputType === "insertFromPaste")
      }
      onKeyUp={({ currentTarget, keyCode, key, nativeEvent: { isComposing } }) =>
        releaseKey(currentTarget.value, { code: keyCode, key, isComposing })
      }
    />
  );
}

/** An Arabic answer follows the Latin name of an action, which alone would decide where its lines begin and are cut. */
const directionOf = (words: string) =>
  words.replace(/[^\u0590-\u08ff]/g, "").length > words.length / 2 ? "rtl" : "auto";

/**
 * The direction of the text is worked out for each row: 6 Hebrew or Arabic characters out of 10
 * give "rtl", while 5 out of 10 are not more than half and leave it to the browser with "auto".
 */
function Row({ row, kind, onOpen }: { row: InboxRow; kind: InboxKind; onOpen(row: InboxRow): void }) {
  const isUnread = row.readByStudent === "N";
  const unread = text("messages_unread", "Unread");
  // Needs all three: an unread concern of the `messages` kind is marked as a whole, while an
  // unread notice, or an unread concern of the `older` kind, gets the sign alone.
  const isMarked = isUnread && kind.marksWholeText && !isNotice(row);
  // An entry sent with a file and no words would leave the row blank, so a label for the file
  // takes its place.
  const words = row.lastCommentOnStudentInbox || text("inbox_imagevideo", "IMAGE/PDF");
  return (
    <li>
      <button type="button" id={rowId(row)} className="inbox-row" onClick={() => onOpen(row)}>
        <span className="inbox-top">
          <span className="inbox-title">{titleOf(row)}</span>
          <span className="inbox-date">{row.replyOn}</span>
        </span>
        <IconChevronRight size={18} aria-hidden="true" />
        <span className="inbox-text" data-marked={isMarked ? "" : undefined}>
          {isUnread && <b className="unread-mark" title={unread} role="img" aria-label={unread} />}
          <span dir={directionOf(words)}>{words}</span>
        </span>
      </button>
    </li>
  );
}

const AddressToConfirm = ({ address }: { address: string }) => (
  <Note>
    <b>{withColon(address)}</b>{" "}
    {text(
      "messages_confirmAddress",
      "If this address is yours alone, confirm it; otherwise enter your own. If you forget your password, only a confirmed address opens your earlier reports.",
    )}{" "}
    <a href="edit-account-page">{text("credentials_confirmAddress", "Confirm address")}</a>
  </Note>
);

interface Props {
  list: List;
  kind: InboxKind;
  onOpen(row: InboxRow): void;
}

/** The own concerns and the organisation's notices, the latest first. */
export function InboxList({ list, kind, onOpen }: Props) {
  // Without `rows`, `isLoading` tells a list still on its way from one that could not be loaded.
  // The effect below has no dependency list, so it registers again after each render and holds the
  // current `refresh`.
  const { rows, addressToConfirm, isSearched, isLoading, refresh } = list;
  // The messages may have been read in another tab.
  useEffect(() => onReturn(refresh));
  // False while `rows` is undefined, so the column heads already show during the first load and go
  // once the list turns out to be empty.
  const isEmpty = rows?.length === 0;
  return (
    <div id="studentInboxGridDivId">
      <SearchBox list={list} />
      {addressToConfirm && <AddressToConfirm address={addressToConfirm} />}
      {kind.hasColumnHeads && !isEmpty && (rows || isLoading) && (
        <p className="inbox-heads">
          <span>{text("default_message", "Message")}</span>
          <span>{text("messages_when", "Date/Time")}</span>
        </p>
      )}
      <ul id="studentInboxWorklist" aria-busy={isLoading}>
        {rows?.map((row) => (
          <Row key={row.voxtrelId} row={row} kind={kind} onOpen={onOpen} />
        ))}
      </ul>
      {!rows && !isLoading && <NotLoaded />}
      <VisuallyHidden role="status">
        {!isLoading && rows && `${text("inbox_student_heading", "Messages")}: ${rows.length}`}
      </VisuallyHidden>
      {isEmpty && (
        <EmptyState>
          {isSearched
            ? text("default_norecordsfount", "No Records Found")
            : text("inbox_student_emptystudentinboxmsg", "You do not have any messages.")}
        </EmptyState>
      )}
    </div>
  );
}
