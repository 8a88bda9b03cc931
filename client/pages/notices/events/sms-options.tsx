/*
 * Edits the tree of SMS options of an event in a dialog. The tree is loaded once the dialog
 * renders, and picking "Add" or "Edit" in it fills the form underneath, which stays hidden until
 * then. Saving sends the form together with the values it started from, while removing works
 * directly on a tree node. Both ask for confirmation first, and both close the dialog when they
 * succeed.
 */
import { TextInput } from "@mantine/core";
import type { UseFormReturnType } from "@mantine/form";
import { useForm } from "@mantine/form";
import { flushSync } from "react-dom";
import { maxMessageLength } from "../../../../contract/notices/constants";
import type { SmsNode } from "../../../../contract/notices/events";
import { save } from "../../../common/request/save";
import { useService } from "../../../common/request/use-service";
import { confirmation, showDialog } from "../../../common/screen/dialogs";
import { contextWithLanguage } from "../../../common/signed-in/user";
import { LongText } from "../../../parts/form/long-text";
import { Fields, focusField, openRecord, RecordForm } from "../../../parts/form/record-form";
import { Loaded } from "../../../parts/loaded";
import { firstFault } from "../first-fault";
import classes from "../notices.module.css";
import { SmsTree } from "./sms-tree";

const root = "restOstrelWsUrl";
/**
 * Shared by the notices and the confirmations of this editor.
 */
const dialogId = "addEditSMSOptionConfirmMsg";
const notify = (message: string) => showDialog({ id: dialogId, title: "Message", message });
// A reload of the page's lists would reset the event editor behind this dialog.
const asking = (verb: string) => ({
  ask: confirmation(`Do you want to ${verb} the SMS Options `, dialogId),
  reload: false,
});

/**
 * The arguments decide the mode. With neither, the form is empty and hidden; with a parent only,
 * it describes a new option under it, with the id 0; with both, it holds an existing node for
 * editing.
 */
const valuesOf = (parent?: SmsNode, node?: SmsNode) => ({
  parent,
  currentId: node?.id ?? 0,
  optionName: node?.text ?? "",
  prefixMessage: node?.attributes.body ?? "",
  postfixMessage: node?.attributes.postfixMessage ?? "",
});
type Values = ReturnType<typeof valuesOf>;

/**
 * Only the first failing rule is reported, so an empty name hides an empty prefix message until
 * the name is filled in. The post message may stay empty.
 */
const validate = ({ optionName, prefixMessage }: Values) =>
  firstFault(
    ["optionName", optionName === "", "Please enter option name."],
    ["prefixMessage", prefixMessage === "", "Please enter Prefix Message."],
  );

/**
 * Picks two ids from the context, so the language is not sent along. The event id travels as a
 * string.
 */
function ofEvent(eventId: number) {
  const { projectId, clientId } = contextWithLanguage();
  return { eventId: String(eventId), projectId, clientId };
}

/**
 * Both messages are percent-encoded, so "50% off" goes out as "50%25%20off", while the option name
 * is sent as typed. The new and the former values both pass through here, which keeps the two in
 * the same form.
 */
const sentOption = (values: Values) => ({
  smsOptionText: values.optionName,
  parentId: String(values.parent?.id ?? 0),
  smsBody: encodeURIComponent(values.prefixMessage),
  smsOptionId: String(values.currentId),
  postfixMessage: encodeURIComponent(values.postfixMessage),
});

function onSaveUpdateSMSOption(eventId: number, eventName: string, values: Values, before: Values) {
  // A new option has the id 0 and nothing was loaded for it, so no former values are sent.
  const loaded = values.currentId ? sentOption(before) : undefined;
  const option = { ...ofEvent(eventId), eventName, ...sentOption(values), loaded };
  return save(root, "saveSmsReponseMappingTree", option, asking("update"));
}

/**
 * Without a tick there is only a notice, and the undefined result keeps the dialog open. Otherwise
 * the node's id is sent with those of its direct children: node 4 with children 5 and 6 gives
 * "4,5,6".
 */
async function onDeleteSMSOption(eventId: number, node: SmsNode, isTicked: boolean) {
  if (!isTicked) return void notify("Please select atleast one element from tree.");
  const smsOptionIds = [node, ...node.children].map(({ id }) => id).join(",");
  return save(root, "deleteSmsReponseMappingTree", { ...ofEvent(eventId), smsOptionIds }, asking("delete"));
}

/**
 * The parent doubles as the sign that a record has been opened, since both "Add" and "Edit" supply
 * one. It is shown read-only and can't be changed here.
 */
function OptionFields({ form }: { form: UseFormReturnType<Values> }) {
  const { parent } = form.values;
  const message = { rows: 3, maxLength: maxMessageLength };
  return (
    <div id="addEditSMSUserInputDiv" className={classes.pairs} hidden={!parent}>
      <Fields columns>
        <TextInput
          id="optionName"
          label="Option Name"
          required
          maxLength={200}
          {...form.getInputProps("optionName")}
        />
        <TextInput
          id="parentOptionName"
          label="Parent :"
          variant="filled"
          readOnly
          value={parent?.text ?? ""}
        />
        <LongText
          id="prefixMessage"
          label="Prefix Message :"
          required
          {...message}
          {...form.getInputProps("prefixMessage")}
        />
        <LongText
          id="postfixMessage"
          label="Post Message :"
          {...message}
          {...form.getInputProps("postfixMessage")}
        />
      </Fields>
    </div>
  );
}

export function SmsOptions({
  eventId,
  eventName,
  onClose,
}: {
  eventId: number;
  eventName: string;
  onClose(): void;
}) {
  const tree = useService(root, "getSmsReponseMappingTree", { ...ofEvent(eventId), active: "Y" });
  const form = useForm({ initialValues: valuesOf(), validate });

  // The fields are hidden until a parent is set, and a hidden input can't take the focus.
  // flushSync makes React show them before focusField runs; with an ordinary batched update the
  // first pick would leave the focus where it was.
  const prepare = (values: Values) => {
    flushSync(() => openRecord(form, values));
    focusField("optionName");
  };

  // A falsy result from saving or removing leaves the dialog open with what was typed. After a
  // success the dialog closes, so the tree is not reloaded here.
  return (
    <RecordForm
      form={form}
      onSave={async (values, before) =>
        (await onSaveUpdateSMSOption(eventId, eventName, values, before)) && onClose()
      }
      onCancel={onClose}
      saveLabel="OK"
      faultInDialog={notify}
    >
      <Loaded query={tree}>
        {({ responseOptionsTree: [top] }) =>
          top && (
            <SmsTree
              root={top}
              onAdd={(under) => prepare(valuesOf(under))}
              onEdit={(node, under) => prepare(valuesOf(under, node))}
              onRemove={async (node, isTicked) =>
                (await onDeleteSMSOption(eventId, node, isTicked)) && onClose()
              }
            />
          )
        }
      </Loaded>
      <OptionFields form={form} />
    </RecordForm>
  );
}
