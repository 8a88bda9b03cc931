/*
 * Shows one opened conversation or notice: a header with the way back and the removal, the
 * entries, a hint about escalation and the form for an answer. `useThread` supplies the entries
 * and the actions on them; this view decides which parts are visible and where focus and scroll
 * position go. Whether the form appears depends on the row's status and on a draft in the store,
 * so an answer begun earlier brings it back. A refused answer has the row reloaded by the parent.
 */
import { NativeSelect } from "@mantine/core";
import { IconArrowLeft, IconLanguage, IconTrash } from "@tabler/icons-react";
import { type Ref, useEffect, useRef } from "react";
import type { InboxRow } from "../../../../contract/concerns";
import { confirm, confirmation } from "../../../common/screen/dialogs";
import { restoreFocus } from "../../../common/screen/restore-focus";
import { text } from "../../../common/texts/labels";
import { translationChoices } from "../../../common/texts/translation";
import { readDraft } from "../../../common/typed/drafts";
import { Conversation } from "../../../parts/conversation";
import { IconButton } from "../../../parts/icon-button";
import { NotLoaded } from "../../../parts/not-loaded";
import { readFile } from "../attachment/draft-file";
import type { InboxKind } from "./inbox-kinds";
import { titleOf } from "./inbox-list";
import { ReplyForm, replyDraft } from "./reply-form";
import { showResult } from "./result-dialog";
import { isAnswerable, isNotice, useThread } from "./use-thread";

const askBeforeRemoval = () =>
  confirm({
    ...confirmation(
      text("confirmIncidentDeletion", "Are you sure you want to delete this Incident Report?"),
      "Confirm_msgEdit",
    ),
    hint: text("removal_staysForOthers", "Those who work on it can still see it."),
  });

/** A conversation opens as it was written, and is translated only on request. */
function LanguageChoice({ language, onChoose }: { language: string; onChoose(language: string): void }) {
  // The value shown is the language held by the thread, not the one just picked: a choice goes to
  // the thread's `load`, and the field follows when that language comes back as `language`.
  return (
    <NativeSelect
      id="translateTextSelectMessage"
      aria-label={text("changeLanguage", "Change Language")}
      className="language-choice"
      leftSection={<IconLanguage size={19} stroke={1.6} />}
      value={language}
      data={translationChoices()}
      onChange={(event) => onChoose(event.currentTarget.value)}
    />
  );
}

interface Props {
  row: InboxRow;
  kind: InboxKind;
  onBack(): void;
}

interface ViewProps extends Props {
  reloadRow(): void;
}

interface HeaderProps extends Props {
  titleRef: Ref<HTMLHeadingElement>;
  /** Nothing is deleted before it can be read. */
  isLoading: boolean;
  remove(): Promise<boolean>;
}

/**
 * The heading has a `tabIndex` of -1 so that code can focus it without making it a stop for the
 * Tab key. A notice gets no delete button, and while loading the button has no handler.
 */
function ThreadHeader({ row, kind, onBack, isLoading, remove, titleRef }: HeaderProps) {
  async function deleteVoxtrelForReporter() {
    // The question comes first, and `remove` is not called unless it is confirmed. If either gives
    // false, the conversation stays open and no success is reported.
    if (!(await askBeforeRemoval()) || !(await remove())) return;
    const message = text("incidentdeleteSuccess", "Message has been deleted successfully.");
    // Awaited, so that the way back to the list comes after the message and not underneath it.
    await showResult(message, "done", 2000);
    onBack();
  }
  const backHint = kind.hasBackButton
    ? text("inbox_student_heading", "Messages")
    : text("default_back", "back");
  return (
    <header className="thread-head">
      <IconButton icon={IconArrowLeft} label={backHint} onClick={onBack} />
      <h1 ref={titleRef} id="studentChatHeaderId" tabIndex={-1}>
        {titleOf(row)}
      </h1>
      {!isNotice(row) && (
        <IconButton
          id="trashIcon"
          icon={IconTrash}
          label={text("default_delete", "Delete")}
          data-button-name="messagePageDelete"
          aria-disabled={isLoading}
          onClick={isLoading ? undefined : deleteVoxtrelForReporter}
        />
      )}
    </header>
  );
}

/** A conversation with the means to answer, escalate and remove; or a notice. */
export function ThreadView({ row, kind, onBack, reloadRow }: ViewProps) {
  const thread = useThread(row, kind, reloadRow);
  // `entries` has three states: undefined when nothing is loaded, which shows `NotLoaded` once
  // loading has ended; null when there are no messages; otherwise the list to draw.
  const { entries, isLoading, load, language, translatedTo, changeEscalateStatus, remove } = thread;
  const notice = isNotice(row);
  // An answer that was begun stays when the concern is closed meanwhile, also after a look at the list.
  const draft = replyDraft(row);
  // Read from the store at each render. A stored file without any text is enough, and so is a
  // stored text without a file.
  const isWriting = (readDraft(draft) ?? readFile(draft)) !== undefined;
  // The latest entry from the responders, even if the reporter wrote after it: with responder 5,
  // reporter 6, responder 8 and reporter 9 it is 8. Its id goes to the form as `answers`.
  const lastAsked = entries?.findLast(({ side }) => side === "responder");
  const title = useRef<HTMLHeadingElement>(null);
  /** For when what was pressed is gone, unless the box for an answer has the focus. */
  const focusTitle = () => restoreFocus(title.current, { preventScroll: true });
  // Runs once for each mounted conversation; the inbox gives each its own `key`, so opening
  // another mounts anew. Effects of children run first, so a form shown from the start already has
  // the focus by now.
  useEffect(focusTitle, []);
  const content = useRef<HTMLDivElement>(null);
  /** The number of entries with the one that tells of the own escalation, for which the page does not scroll. */
  const withEscalation = useRef(0);
  // Scrolls to the newest entry when one is added.
  useEffect(() => {
    // With 4 entries an escalation sets the mark to 5, so the reload that brings 5 does not
    // scroll; a sixth entry does. Before anything is loaded the length is undefined, which differs
    // from 0, but there is no item to scroll to yet.
    if (entries?.length === withEscalation.current) return;
    // With "nearest" the page does not move if the entry is already in full view.
    content.current?.querySelector("li:last-child")?.scrollIntoView({ block: "nearest" });
  }, [entries?.length]);

  // The hint needs an entry that may be escalated, and a row that is "Junk", or "Closed" while an
  // answer is begun. The form gets `answers` as undefined during a first load; a reload with
  // entries still on show keeps the known id, so Send stays usable.
  return (
    <div id="studentInboxDetailedGridDivId">
      <ThreadHeader
        row={row}
        kind={kind}
        onBack={onBack}
        isLoading={isLoading}
        remove={remove}
        titleRef={title}
      />
      {kind.translates && <LanguageChoice language={language} onChoose={load} />}
      <div ref={content} id="studentInboxDetailedGridContent" aria-live="polite" aria-busy={isLoading}>
        {entries === undefined && !isLoading && <NotLoaded />}
        {entries === null && (
          <p>{text("inbox_student_emptystudentinboxmsg", "You do not have any messages.")}</p>
        )}
        {entries && (
          <Conversation
            entries={entries}
            ownSide={notice ? undefined : "reporter"}
            language={translatedTo}
            onEscalate={(entry) => {
              // Set before the request starts, because the longer list can arrive while it is
              // still running and would then scroll the page.
              withEscalation.current = entries.length + 1;
              // The focus moves after the change has gone through, when the pressed button may no
              // longer be there.
              void changeEscalateStatus(entry).then(focusTitle);
            }}
          />
        )}
      </div>
      {(row.wlStatus === "Junk" || (row.wlStatus === "Closed" && isWriting)) &&
        entries?.some((entry) => entry.mayEscalate) && (
          <p className="escalation-hint">
            {text("escalation_possible", "You can ask for a higher level: choose “{button}”.", {
              button: text("escalateButton", "Escalate"),
            })}
          </p>
        )}
      {!notice && <hr id="studentInboxDetailedGridContentHr" />}
      {(isAnswerable(row) || isWriting) && (
        <ReplyForm
          row={row}
          kind={kind}
          onBack={onBack}
          answers={isLoading && !entries ? undefined : (lastAsked?.id ?? 0)}
          onSent={() => load()}
          onRefused={reloadRow}
        />
      )}
    </div>
  );
}
