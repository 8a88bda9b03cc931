/*
 * Shows the conversation and the responses of a concern, with the forms and buttons to act on it.
 * The tab's entry in statuses decides which parts exist, and useCaseWork holds what is being
 * written and the functions that send it. Its writing value steers the layout: a question opens
 * its form inside the conversation section, while a response puts its form in the place of the
 * action buttons. Everything loaded comes from the parent, and the retry buttons call its reload.
 */
import { Loader } from "@mantine/core";
import { useEffect, useRef } from "react";
import { text } from "../../common/labels";
import { currentUser } from "../../common/user";
import { NotLoaded } from "../../parts/not-loaded";
import { CaseActions } from "./case-actions";
import { CaseConversation } from "./case-conversation";
import type { Response } from "./case-requests";
import type { Action } from "./choices";
import type { Tell } from "./moves";
import { QuestionForm } from "./question-form";
import type { Reopen } from "./reopen";
import { ResponseForm } from "./response-form";
import { ResponseList } from "./response-list";
import { type Status, statuses } from "./statuses";
import type { LoadedCase } from "./use-case";
import { useCaseWork, type Writing } from "./use-case-work";

interface Props {
  id: number;
  status: Status;
  /** Whose inbox is shown. */
  userId: string;
  actions: Action[];
  /**
   * Conversation and responses may each be missing, while loading or after a failure, and the two
   * are handled apart.
   */
  loaded: LoadedCase;
  reopen: Reopen;
  tell: Tell;
}

/** The line below a recorded response. */
function noteOf(status: Status, { id, replyUpdateOn, replyUpdateBy }: Response) {
  // Each tab has its own note, and everything else gives undefined. In "Closed" only the response
  // with id 1 gets one, so id 2 has none even if it was edited. In "Pending" it takes an edit
  // date.
  if (status === "Closed" && Number(id) === 1)
    return text("inbox_incidentclosedmessage", "The case is closed");
  if (status === "Pending" && replyUpdateOn)
    return `${text("inbox_lasteditedonmsg", "last edited on")} ${replyUpdateOn} ${text("inbox_editedBy", "By")} ${replyUpdateBy}`;
}

/** Whoever closes a form by keyboard goes on at the button that had opened it. */
function useReturn(writing: Writing | undefined) {
  // Holds the writing value of the previous run. A ref fits because changing it must not cause
  // another render.
  const before = useRef(writing);
  useEffect(() => {
    const { kind } = before.current ?? {};
    // Must follow the line above, which reads the old value, and precede the return below, or the
    // next run would compare with a stale one.
    before.current = writing;
    // Goes on only if a form has just closed and nothing has the focus. When a focused element is
    // removed, the browser falls back to the body, so a focus that the user has already put
    // elsewhere is left alone.
    if (writing || !kind || document.activeElement !== document.body) return;
    const name = kind === "question" ? "inboxPageMoreInfo" : "inboxPageAddResponses";
    // The button may not be drawn in this tab, in which case nothing happens. Without
    // preventScroll the page would jump to it.
    document.querySelector<HTMLElement>(`[data-button-name=${name}]`)?.focus({ preventScroll: true });
  }, [writing]);
}

/** What was said and done about a concern, and all that the manager can do next. */
export function CaseWork({ loaded, actions, ...concern }: Props) {
  const { status } = concern;
  const { can, ids } = statuses[status];
  const { conversation, responses, reload } = loaded;
  // The rest props carry id, status, userId, reopen and tell, so a new prop of this component
  // reaches the hook too unless it is taken out above.
  const work = useCaseWork({ ...concern, responses, reload });
  const { writing, write } = work;
  useReturn(writing);
  // Looked up by can.responses: "read" gives no handler, "edit" opens the form with the recorded
  // response, and "reopen" calls reopenCase.
  const editing = {
    read: undefined,
    edit: (response: Response) => write({ kind: "response", recorded: response }),
    reopen: work.reopenCase,
  };
  // Entry 0 is the report itself and does not count as talk. A conversation of that entry alone
  // leaves the section out until a question is being written.
  const hasTalk = conversation?.some((entry) => Number(entry.id) !== 0);
  // A manager does not question himself.
  const isOwn = Number(conversation?.[0]?.assignToTeacherId) === currentUser().userId;

  // The notice for missing responses needs a conversation that did load, so when both fail only
  // one retry is offered. The key of ResponseForm is the id of the recorded response, or 0 for a
  // new one: going from one response to another builds the form anew instead of keeping the first
  // one's text.
  return (
    <>
      {loaded.isLoading && <Loader className="case-loader" aria-label={text("frame_wait", "Please wait")} />}
      {!loaded.isLoading && !conversation && <NotLoaded onRetry={reload} />}
      {conversation && (hasTalk || writing?.kind === "question") && (
        <section className="case-section">
          <h3>{text("inbox_teacher_lblmoreinfo", "MORE INFO")}</h3>
          <div id={ids.conversation}>
            <CaseConversation entries={conversation} />
          </div>
          {can.ask && writing?.kind === "question" && (
            <QuestionForm id={can.ask} draft={work.draft} onSend={work.ask} onCancel={work.stopWriting} />
          )}
        </section>
      )}
      {can.responses && (responses || (conversation && !loaded.isLoading)) && (
        <section className="case-section">
          <h3>{text("inbox_responsedetails", "Response Details")}</h3>
          {responses ? (
            <ResponseList
              responses={responses}
              onEdit={editing[can.responses]}
              noteOf={(response) => noteOf(status, response)}
            />
          ) : (
            <NotLoaded onRetry={reload} />
          )}
        </section>
      )}
      {can.respond && writing?.kind === "response" ? (
        <ResponseForm
          key={writing.recorded?.voxtrelHirachyId ?? 0}
          ids={can.respond}
          draft={work.draft}
          actions={actions}
          recorded={writing.recorded}
          onSave={work.save}
          onDelete={work.remove}
          onCancel={work.stopWriting}
        />
      ) : (
        <CaseActions status={status} work={work} mayAsk={Boolean(conversation) && !isOwn} />
      )}
    </>
  );
}
