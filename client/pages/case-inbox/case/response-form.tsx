import { Button, NativeSelect } from "@mantine/core";
import { IconTrash } from "@tabler/icons-react";
import { useEffect } from "react";
import { session } from "../../../common/stores";
import { text } from "../../../common/texts/labels";
import { useDraft } from "../../../common/typed/use-draft";
import { option, toOptions, withPlaceholder } from "../../../parts/form/options";
import { IconButton } from "../../../parts/icon-button";
import { remind } from "../dialogs";
import { useKind } from "../inbox-kind";
import { ALL } from "../list/worklist";
import type { InboxState } from "../use-inbox";
import { CaseForm } from "./case-form";
import type { Action, KeptResponse, Response, ResponseDraft } from "./case-requests";
import { CaseTextarea } from "./case-textarea";

interface Props {
  ids: { action: string; closeChoice: string; comment: string; save?: string };
  /** The name of the draft. */
  draft: string;
  actions: InboxState["actions"];
  /** A recorded one to change; without it the form adds one. */
  recorded?: Response;
  /** `isReplacing`: it replaces what a colleague has written since. */
  onSave(draft: ResponseDraft, recorded?: Response, isReplacing?: boolean): void;
  onDelete(recorded: Response): void;
  onCancel(): void;
}

/** A recorded response keeps its action, also one that was deactivated since. */
function actionOptions(actions: Action[], recorded?: Response) {
  const known = actions.some(({ name }) => name === recorded?.replyKey);
  return withPlaceholder(`--- ${text("default_selectcombo", "Select")} ---`, [
    ...(recorded && !known ? [option(recorded.replyKey, recorded.replyType)] : []),
    ...toOptions(actions, ({ name, aliaseName }) => [name, aliaseName]),
  ]);
}

const Buttons = ({
  ids,
  recorded,
  onDelete,
  onCancel,
}: Pick<Props, "ids" | "recorded" | "onDelete" | "onCancel">) => (
  <div className="case-buttons">
    {recorded && (
      <IconButton
        id="deleteTeacherResponseId"
        icon={IconTrash}
        label={text("inbox_deleteresponse", "Delete Response")}
        color="var(--alert)"
        onClick={() => onDelete(recorded)}
      />
    )}
    <Button id="btnDetailedCancel" variant="default" onClick={onCancel}>
      {text("default_cancel", "Cancel")}
    </Button>
    <Button id={recorded ? "teacherReplyUpdateId" : (ids.save ?? "btnDetailedSave")} type="submit">
      {recorded ? text("inbox_update", "Update") : text("inbox_save", "Save")}
    </Button>
  </div>
);

/** Whether a colleague has corrected the comment that is written anew. What was `sent` may be stored, although no answer came. */
const isOvertaken = ({ comment, over }: KeptResponse, sent: string[], recorded?: Response) =>
  recorded !== undefined && over !== undefined && ![over, comment, ...sent].includes(recorded.replyComment);

/** What the manager did about the concern, and whether that closes it. */
export function ResponseForm({ ids, draft, actions: loaded, recorded, onSave, onDelete, onCancel }: Props) {
  const kind = useKind();
  const { answer: actions = [], load } = loaded;
  // The list may have changed, or failed to load, since the page was opened.
  useEffect(() => void load(), [load]);
  // Only what was changed here: the rest follows a colleague's correction, and never undoes it.
  const [changed, setChanged] = useDraft<KeptResponse>(draft, {});
  const response: ResponseDraft = {
    action: recorded?.replyKey ?? ALL,
    comment: recorded?.replyComment ?? "",
    status: "Pending",
    ...changed,
  };
  const change = (part: KeptResponse) => setChanged({ ...changed, ...part });

  const options = actionOptions(actions, recorded);
  // One that was deactivated while the form was open has to be chosen anew.
  const action = options.some(({ value }) => value === response.action) ? response.action : ALL;

  const sentKey = `sent ${draft}`;
  const sent = session.read<string[]>(sentKey) ?? [];
  const isReplacing = isOvertaken(changed, sent, recorded);

  const submit = () => {
    if (action !== ALL) {
      session.write(sentKey, [...sent, response.comment]);
      onSave(response, recorded, isReplacing);
    } else
      void remind(
        text("inbox_teacherresponseactionselectionvalidation", "Please select action type"),
        ids.action,
      );
  };

  return (
    <CaseForm id="teacherWriteResponseArea" className="response-form" onSubmit={submit}>
      <NativeSelect
        id={ids.action}
        label={text("inbox_action", "Action")}
        labelProps={{ id: "lblReplyAction" }}
        required
        data={options}
        value={action}
        onChange={({ currentTarget: { value } }) => {
          const closes = actions.some((action) => action.name === value && kind.closes(action));
          change({ action: value, status: closes ? "Closed" : "Pending" });
        }}
        autoFocus
      />
      <NativeSelect
        id={ids.closeChoice}
        label={text("inbox_closeincidentnow", "Close Incident Now")}
        labelProps={{ id: "lblReplyCloseConfirmation" }}
        data={[
          { value: "Pending", label: text("inbox_no", "No") },
          { value: "Closed", label: text("default_btnyes", "Yes") },
        ]}
        value={response.status}
        onChange={(event) => change({ status: event.currentTarget.value as ResponseDraft["status"] })}
      />
      <CaseTextarea
        id={ids.comment}
        label={text("inbox_additionalcomments", "Additional Comments")}
        labelProps={{ id: "lblReplyComments" }}
        description={
          <>
            {text("inbox_reporterReadsThis", "The person who reported this reads what you write here.")}
            {isReplacing && (
              <strong className="response-overtaken">
                {text(
                  "inbox_responseOvertaken",
                  "A colleague has changed this response since you began. Your text will replace it.",
                )}
              </strong>
            )}
          </>
        }
        stored={recorded?.replyComment}
        value={response.comment}
        onChange={(comment) => change({ comment, over: changed.over ?? recorded?.replyComment })}
      />
      <Buttons ids={ids} recorded={recorded} onDelete={onDelete} onCancel={onCancel} />
    </CaseForm>
  );
}
