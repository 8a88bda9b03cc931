/*
 * Renders the working part of an open case: the conversation, the recorded responses, and then
 * either the response form or the action buttons. The data comes in through `loaded`, while
 * `useCaseWork` turns it into `work`, which the forms and buttons call to ask, save, delete or
 * move. `work.writing` is the one state that decides which form is open. What may be done follows
 * from the `can` of the case's status, so a change of status after a refresh changes the pencils
 * and buttons too.
 */
import { Loader } from "@mantine/core";
import { useEffect, useRef } from "react";
import { useNews } from "../../../common/request/use-news";
import { restoreFocus } from "../../../common/screen/restore-focus";
import { currentUser } from "../../../common/signed-in/user";
import { text } from "../../../common/texts/labels";
import { Conversation } from "../../../parts/conversation";
import { NotLoaded } from "../../../parts/not-loaded";
import { useKind } from "../inbox-kind";
import type { InboxState } from "../use-inbox";
import { CaseActions } from "./case-actions";
import { shownEntries } from "./case-record";
import type { Response } from "./case-requests";
import { QuestionForm } from "./question-form";
import { ResponseForm } from "./response-form";
import type { LoadedCase } from "./use-case";
import { useCaseWork, type Work, type Writing } from "./use-case-work";

interface Props {
  id: number;
  inbox: InboxState;
  loaded: LoadedCase;
}

/** Returns the focus to the button that opened a form when the form closes. */
function useReturnFocus(writing: Writing | undefined) {
  // The value of the previous render, which tells a form that has just closed from one that was
  // never open. On the first run both are the same, so opening a case without a begun draft moves
  // no focus.
  const before = useRef(writing);
  useEffect(() => {
    const { kind } = before.current ?? {};
    before.current = writing;
    // Nothing to do while a form is open, or when none was open before.
    if (writing || !kind) return;
    const name = kind === "question" ? "inboxPageMoreInfo" : "inboxPageAddResponses";
    // Looks the button up at each call instead of keeping the element, because it may run a second
    // time, after a dialog has closed.
    const returnFocus = () =>
      restoreFocus(document.querySelector<HTMLElement>(`[data-button-name=${name}]`), {
        preventScroll: true,
      });
    returnFocus();
    // A message about what was done has the focus first.
    document.querySelector("dialog[open]")?.addEventListener("close", returnFocus);
  }, [writing]);
}

function RecordedResponses({ loaded, work }: { loaded: LoadedCase; work: Work }) {
  const { tabs, Responses } = useKind();
  const { conversation, status, responses } = loaded;
  const { can } = tabs[status];
  // With the conversation there but the responses missing after loading, the section stays and
  // says so. With both missing it is left out, since `CaseWork` already shows one `NotLoaded` for
  // the whole case.
  if (!(responses || (conversation && !loaded.isLoading))) return null;
  // Only an empty list is hidden here: for a New concern whose responses failed to load,
  // `undefined === 0` is false and the failure still shows.
  if (status === "New" && responses?.length === 0) return null;
  const editOf = (response: Response) => {
    // The version is 0 until conversation and responses have both arrived once. Changes are sent
    // with that version, so no pencil is offered before.
    if (!loaded.shownVersion) return undefined;
    // In such a status every pencil opens the case again, whatever the response's own `mayChange`
    // says.
    if (can.responses === "reopen") return work.reopenCase;
    const isOpen = can.responses === "edit" && response.mayChange;
    return isOpen ? () => work.write({ kind: "response", recorded: response }) : undefined;
  };
  return (
    <section className="case-section">
      <h3>{text("inbox_responsedetails", "Response Details")}</h3>
      {responses ? <Responses responses={responses} editOf={editOf} /> : <NotLoaded />}
    </section>
  );
}

/** What was said and done about a concern, and all that the manager can do next. */
export function CaseWork({ id, inbox, loaded }: Props) {
  const { tabs, timeWord } = useKind();
  // The status of the list the case was opened from, which can differ from the loaded one: the
  // list may say New while the service already answers Pending. Fields are then merged, with those
  // of Pending winning and those that only New has kept.
  const tab = inbox.list.query.status;
  const { conversation, status } = loaded;
  const { can } = tabs[status];
  // A form that is open stays when a colleague moves the concern: it holds what was typed.
  const fields = { ...tabs[tab].can, ...can };
  const work = useCaseWork({ id, inbox, loaded });
  const { writing } = work;
  useReturnFocus(writing);
  // The response as it was when its form opened, while `recorded` is looked up in the latest list.
  // The form's key uses this one, so a refresh that no longer finds the response does not remount
  // the form.
  const edited = writing?.kind === "response" ? writing.recorded : undefined;
  // When it is deleted or escalated meanwhile, what was typed can be saved as a response of its own.
  const recorded = loaded.responses?.find(
    ({ voxtrelHirachyId, mayChange }) => mayChange && voxtrelHirachyId === edited?.voxtrelHirachyId,
  );
  useNews(id, loaded.version, work.takeNews);
  const entries = shownEntries(conversation);
  // A manager cannot ask about a concern of their own.
  const isOwn = Number(conversation?.[0]?.assignToTeacherId) === currentUser().userId;

  // The question form sits inside the conversation section, which therefore appears even without
  // entries while a question is being written. The action buttons give way only to the response
  // form.
  return (
    <>
      {loaded.isLoading && <Loader className="case-loader" aria-label={text("frame_wait", "Please wait")} />}
      {!loaded.isLoading && !conversation && <NotLoaded />}
      {conversation && (entries.length > 0 || writing?.kind === "question") && (
        <section id="requestDetailsContainer" className="case-section">
          <h3 id="lblMoreInfo">{text("inbox_teacher_lblmoreinfo", "MORE INFO")}</h3>
          <div id={tabs[tab].ids.conversation}>
            <Conversation
              entries={entries}
              ownSide="responder"
              language={loaded.translatedTo}
              timeWord={timeWord()}
            />
          </div>
          {fields.ask && writing?.kind === "question" && (
            <QuestionForm id={fields.ask} draft={work.draft} onSend={work.ask} onCancel={work.stopWriting} />
          )}
        </section>
      )}
      <RecordedResponses loaded={loaded} work={work} />
      {fields.respond && writing?.kind === "response" ? (
        <ResponseForm
          key={edited?.voxtrelHirachyId ?? 0}
          ids={fields.respond}
          draft={work.draft}
          actions={inbox.actions}
          recorded={recorded}
          onSave={work.save}
          onDelete={work.remove}
          onCancel={work.stopWriting}
        />
      ) : (
        <CaseActions status={status} work={work} isShown={loaded.shownVersion > 0} mayAsk={!isOwn} />
      )}
    </>
  );
}
