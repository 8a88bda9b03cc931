import { Button, Loader } from "@mantine/core";
import { IconArrowBackUp, IconMessageQuestion, IconPlus, IconTrash } from "@tabler/icons-react";
import { text } from "../../common/labels";
import { currentUser } from "../../common/user";
import type { Loaded } from "./attempts";
import { CaseConversation } from "./case-conversation";
import type { Entry, Response } from "./case-requests";
import type { Action } from "./choices";
import type { Tell } from "./moves";
import { QuestionForm } from "./question-form";
import type { Reopen } from "./reopen";
import { ResponseForm } from "./response-form";
import { ResponseList } from "./response-list";
import { type Status, statuses } from "./statuses";
import { useCaseWork } from "./use-case-work";

interface Props {
  id: number;
  status: Status;
  /** Whose inbox is shown. */
  userId: string;
  actions: Action[];
  conversation: Loaded<Entry[]>;
  responses: Loaded<Response[]>;
  reopen: Reopen;
  tell: Tell;
}

/** The line below a recorded response. */
function noteOf(status: Status, { id, replyUpdateOn, replyUpdateBy }: Response) {
  if (status === "Closed" && Number(id) === 1)
    return text("inbox_incidentclosedmessage", "The case is closed");
  if (status === "Pending" && replyUpdateOn)
    return `${text("inbox_lasteditedonmsg", "last edited on")} ${replyUpdateOn} By ${replyUpdateBy}`;
}

/** What was said and done about a concern, and all that the manager can do next. */
export function CaseWork({ conversation, responses, actions, ...concern }: Props) {
  const { id, status, userId, reopen, tell } = concern;
  const { can, ids } = statuses[status];
  const recorded = responses.answer ?? [];
  const reload = () => {
    void conversation.load();
    void responses.load();
  };
  const work = useCaseWork({ id, status, userId, responses: recorded, reload, reopen, tell });
  const { writing, write } = work;
  const editing = {
    read: undefined,
    edit: (response: Response) => write({ kind: "response", recorded: response }),
    reopen: work.reopenCase,
  };
  const hasTalk = conversation.answer?.some((entry) => Number(entry.id) !== 0);
  // A manager does not question himself.
  const isOwn = Number(conversation.answer?.[0]?.assignToTeacherId) === currentUser().userId;

  return (
    <>
      {(conversation.isLoading || hasTalk || writing?.kind === "question") && (
        <section className="case-section">
          <h3>{text("inbox_teacher_lblmoreinfo", "MORE INFO")}</h3>
          <div id={ids.conversation}>
            {conversation.answer ? <CaseConversation entries={conversation.answer} /> : <Loader size="sm" />}
          </div>
          {writing?.kind === "question" && (
            <QuestionForm id={ids.question} onSend={work.ask} onCancel={() => write(undefined)} />
          )}
        </section>
      )}
      {can.responses && responses.answer && (
        <section className="case-section">
          <h3>{text("inbox_responsedetails", "Response Details")}</h3>
          <ResponseList
            responses={recorded}
            onEdit={editing[can.responses]}
            noteOf={(response) => noteOf(status, response)}
          />
        </section>
      )}
      {writing?.kind === "response" ? (
        <ResponseForm
          key={writing.recorded?.voxtrelHirachyId ?? 0}
          status={status}
          actions={actions}
          recorded={writing.recorded}
          onSave={work.save}
          onDelete={work.remove}
          onCancel={() => write(undefined)}
        />
      ) : (
        <div className="case-actions">
          {can.ask && conversation.answer && !writing && (
            <Button
              variant="default"
              leftSection={<IconMessageQuestion size={19} />}
              disabled={isOwn}
              data-button-name="inboxPageMoreInfo"
              onClick={() => write({ kind: "question" })}
            >
              {text("inbox_teacher_btnmoreinfo", "Request more info")}
            </Button>
          )}
          {can.junk && (
            <Button
              variant="default"
              leftSection={<IconTrash size={19} />}
              data-button-name="inboxPageMarkJunk"
              onClick={work.junk}
            >
              {text("inbox_markjunk", "Mark as Junk")}
            </Button>
          )}
          {can.respond && (
            <Button
              leftSection={<IconPlus size={19} />}
              data-button-name="inboxPageAddResponses"
              onClick={() => write({ kind: "response" })}
            >
              {text("inbox_addresponses", "Add Responses")}
            </Button>
          )}
          {can.restore && (
            <Button leftSection={<IconArrowBackUp size={19} />} onClick={work.restore}>
              {text("inbox_undo", "Undo")}
            </Button>
          )}
        </div>
      )}
    </>
  );
}
