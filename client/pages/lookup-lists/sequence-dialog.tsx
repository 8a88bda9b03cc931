/*
 * Lets the user number the report actions in a dialog and stores all the numbers with one request.
 * ManageSequence only keeps whether the dialog is open. SequenceForm lays the typed digits over
 * the numbers of the list, refuses duplicates, and then has saveSequence send the new order next
 * to the one that was first loaded.
 */
import { Button, TextInput } from "@mantine/core";
import { useForm } from "@mantine/form";
import { IconListNumbers } from "@tabler/icons-react";
import { useState } from "react";
import { digitsOf } from "../../../contract/contact-rules";
import { operationFailed } from "../../common/request/answer-texts";
import { save } from "../../common/request/save";
import { requestContext } from "../../common/signed-in/user";
import { text } from "../../common/texts/labels";
import { changeOnceTyped } from "../../common/typed/composed-words";
import { DialogFrame } from "../../parts/dialog-frame";
import { RecordForm } from "../../parts/form/record-form";
import { hasDuplicate, orderString } from "./client-label";
import { EntryName } from "./entry-name";
import type { Entry, Page } from "./kinds";
import classes from "./lookup-lists.module.css";
import { notifyIn, showRefusal } from "./messages";
import { textsOf } from "./texts";

interface Props {
  page: Page;
  actions: Entry[];
}

/** The button "Manage Sequence" and the dialog in which report actions are numbered. */
export function ManageSequence(props: Props) {
  const [opened, setOpened] = useState(false);
  const title = text("ReportActionsManageSequence", "Manage Sequence");
  const onClose = () => setOpened(false);
  return (
    <>
      <Button
        mt="md"
        variant="light"
        leftSection={<IconListNumbers size={18} />}
        onClick={() => setOpened(true)}
      >
        {title}
      </Button>
      <DialogFrame
        id="manage-report-action-sequence"
        title={title}
        opened={opened}
        onClose={onClose}
        persistent
      >
        <SequenceForm {...props} onClose={onClose} />
      </DialogFrame>
    </>
  );
}

function showDuplicate() {
  const builtIn = "Sequence number is already exist for other action. Please enter other sequence number.";
  return showRefusal("action", text("sequenceNumberExist", builtIn));
}

/**
 * Both orders are strings that cover the whole list, not single changes: clientLabel is the new
 * one and loaded the one the user started from.
 */
function saveSequence(page: Page, clientLabel: string, loaded: string) {
  const { question, database } = textsOf("action", page);
  return save(
    "restVoxtrelWsUrl",
    "saveOrUpdateReportActionSequence",
    { clientLabel, clientId: requestContext().clientId, loaded: { clientLabel: loaded } },
    {
      ask: {
        ...question,
        message: text("confirmMsgEditReportActionsSequence", "Do you want to change Action's Sequence?"),
      },
      texts: {
        100: text("RA_updateSequenceSuccess", "Sequence updated successfully."),
        // An answer with a messageKey brings its own explanation, which is shown in place of the
        // general one.
        204: ({ messageKey, responseMessage }) =>
          messageKey ? responseMessage : text("RA_updateSequenceFailure", "Failure in updating sequence."),
        300: database,
        failure: operationFailed("saveEditedReportActionsSequence"),
      },
      notify: notifyIn("action"),
    },
  );
}

function SequenceForm({ page, actions, onClose }: Props & { onClose(): void }) {
  // It holds only what was typed: the other boxes follow the list.
  const form = useForm<Record<string, string>>({ initialValues: {} });
  const boxOf = ({ id, seqId }: Entry) => {
    // What was typed wins, even an emptied box: ?? lets "" through, so the old number does not
    // come back. With seqId 4, an untouched box shows "4", while one that was cleared or holds "0"
    // counts as 0 and shows nothing.
    const typed = form.values[id] ?? String(seqId ?? "");
    // 0 is no place.
    return { id, typed: Number(typed) === 0 ? "" : typed };
  };
  const boxes = actions.map(boxOf);
  // The list as it first came: it loads again after a refusal, and a colleague's number must still count as theirs.
  const [loaded, setLoaded] = useState(actions);
  // Setting state while rendering makes React render again at once. The check on both lengths lets
  // this happen only until a filled list is stored, so it cannot loop, and later lists do not
  // replace the first.
  if (loaded.length === 0 && actions.length > 0) setLoaded(actions);
  const store = async () => {
    // The comparison takes in the boxes nobody touched, since a typed number can clash with one
    // that was left alone. It comes before the question, so nobody confirms an order that is then
    // refused.
    if (boxes.some((box) => hasDuplicate(box, boxes))) return showDuplicate();
    const { userId } = requestContext();
    // Actions without a number have no part in the earlier order.
    const numbered = loaded.filter(({ seqId }) => seqId != null);
    // Ids 5 and 8 at places 1 and 2 give "5~1~12|8~2~12" for user 12.
    const before = numbered.map(({ id, seqId }) => `${id}~${seqId}~${userId}`).join("|");
    // Without a success the dialog stays open and keeps the typed digits for another try.
    if (await saveSequence(page, orderString(boxes, userId), before)) onClose();
  };
  return (
    <RecordForm form={form} onSave={store} onCancel={onClose}>
      {actions.map((action, i) => (
        <div key={action.id} className={classes.sequenceRow}>
          <span>{`${i + 1}.`}</span>
          <EntryName entry={action} />
          <TextInput
            aria-label={action.aliasName}
            inputMode="numeric"
            maxLength={8}
            value={boxOf(action).typed}
            {...changeOnceTyped(digitsOf, (digits) => form.setFieldValue(String(action.id), digits))}
          />
        </div>
      ))}
    </RecordForm>
  );
}
