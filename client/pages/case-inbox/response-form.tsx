/*
 * Edits one response: the action, a comment and whether the case closes with it. The values live
 * in a draft under the given name, started from the recorded response or from blanks, and each
 * field writes its part through change. Submitting passes the whole draft to onSave, or reminds
 * the user to choose an action. Deleting and cancelling are left to the caller.
 */
import { ActionIcon, Button, NativeSelect } from "@mantine/core";
import { IconTrash } from "@tabler/icons-react";
import { text } from "../../common/labels";
import { useDraft } from "../../common/use-draft";
import { CaseForm } from "./case-form";
import type { Response, ResponseDraft } from "./case-requests";
import type { Action } from "./choices";
import { remind } from "./questions";
import { TranslatedTextarea } from "./translated-textarea";
import { any } from "./worklist";

interface Props {
  /**
   * The comment id does more than name the element: TranslatedTextarea looks up the ids of its
   * translation dialog by it.
   */
  ids: { action: string; closeChoice: string; comment: string };
  /** The name of the draft. */
  draft: string;
  actions: Action[];
  /** A recorded one to change; without it the form adds one. */
  recorded?: Response;
  /**
   * The recorded response comes back as it was given, so its presence tells a change from an
   * addition.
   */
  onSave(draft: ResponseDraft, recorded?: Response): void;
  onDelete(recorded: Response): void;
  onCancel(): void;
}

/** What the manager did about the concern, and whether that closes it. */
export function ResponseForm({ ids, draft, actions, recorded, onSave, onDelete, onCancel }: Props) {
  // A recorded response gives its action and comment but no status, which starts as "Pending" in
  // both cases.
  const [response, setResponse] = useDraft<ResponseDraft>(draft, {
    action: recorded?.replyKey ?? any,
    comment: recorded?.replyComment ?? "",
    status: "Pending",
  });
  // Merges into the response of this render. Fields that change in the same event have to go in
  // one call, as a second call would start from the old values and undo the first.
  const change = (part: Partial<ResponseDraft>) => setResponse({ ...response, ...part });

  // The action is the only field that is required; an empty comment goes through. The reminder
  // gets the id of the action field.
  const submit = () => {
    if (response.action !== any) onSave(response, recorded);
    else
      void remind(
        text("inbox_teacherresponseactionselectionvalidation", "Please select action type"),
        ids.action,
      );
  };
  // An action that was switched off since stays the one of the response that has it.
  const known = actions.some(({ name }) => name === recorded?.replyKey);
  // The placeholder, which submit refuses, then a recorded action that is not among those on
  // offer, then the offered ones. With A and B on offer and C recorded, the order is placeholder,
  // C, A, B. Without C the drop-down would have no entry for its own value.
  const options = [
    { value: any, label: `--- ${text("default_selectcombo", "Select")} ---` },
    ...(recorded && !known ? [{ value: recorded.replyKey, label: recorded.replyType }] : []),
    ...actions.map(({ name, label }) => ({ value: name, label })),
  ];
  return (
    <CaseForm className="response-form" onSubmit={submit}>
      <NativeSelect
        id={ids.action}
        label={text("inbox_action", "Action")}
        withAsterisk
        data={options}
        value={response.action}
        onChange={({ currentTarget: { value } }) => {
          // Choosing an action also sets the closing choice, over whatever was picked there
          // before, and the user can still change it afterwards. Going from an action that closes
          // to one that does not turns "Closed" back into "Pending"; so does an action that is not
          // among those on offer.
          const closes = actions.some(({ name, closes }) => name === value && closes);
          change({ action: value, status: closes ? "Closed" : "Pending" });
        }}
        autoFocus
      />
      <NativeSelect
        id={ids.closeChoice}
        label={text("inbox_closeincidentnow", "Close Incident Now")}
        data={[
          { value: "Pending", label: text("inbox_no", "No") },
          { value: "Closed", label: text("default_btnyes", "Yes") },
        ]}
        value={response.status}
        onChange={(event) => change({ status: event.currentTarget.value as ResponseDraft["status"] })}
      />
      <TranslatedTextarea
        id={ids.comment}
        label={text("inbox_additionalcomments", "Additional Comments")}
        value={response.comment}
        onChange={(comment) => change({ comment })}
      />
      <div className="case-buttons">
        {recorded && (
          <ActionIcon
            variant="subtle"
            color="red"
            size={36}
            title={text("inbox_deleteresponse", "Delete Response")}
            aria-label={text("inbox_deleteresponse", "Delete Response")}
            onClick={() => onDelete(recorded)}
          >
            <IconTrash size={20} />
          </ActionIcon>
        )}
        <Button variant="default" onClick={onCancel}>
          {text("default_cancel", "Cancel")}
        </Button>
        <Button type="submit">
          {recorded ? text("inbox_update", "Update") : text("inbox_save", "Save")}
        </Button>
      </div>
    </CaseForm>
  );
}
