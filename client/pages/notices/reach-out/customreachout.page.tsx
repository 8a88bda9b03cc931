import { Button, Group, NativeSelect, Radio, Textarea } from "@mantine/core";
import { useState } from "react";
import { maxMessageLength } from "../../../../contract/notices/constants";
import { redirectToBackPage } from "../../../common/back-page";
import { confirmation, showDialog } from "../../../common/dialogs";
import { asOperation } from "../../../common/request/answer-texts";
import { useService } from "../../../common/request/use-service";
import { openInnerPage } from "../../../frame/inner-page";
import { DetailList } from "../../../parts/detail-list";
import { DialogFrame } from "../../../parts/dialog-frame";
import { MultiChoice } from "../../../parts/form/multi-choice";
import { Fields, FormButtons } from "../../../parts/form/record-form";
import { ListPage, Panel } from "../../../parts/list-page";
import { QueryError } from "../../../parts/not-loaded";
import { eventStatisticsRequest, type Statistics, totalRecords } from "../../rules/shared";
import { BackButton } from "../back-button";
import classes from "./reach-out.module.css";
import { sendToEvent, sendToPeople } from "./sends";
import { type CustomMessage, useCustomMessage } from "./use-custom-message";

const notify = (message: string) =>
  void showDialog({
    ...confirmation(message, "confirmMessageModel"),
    textId: "confirmMessage",
    buttons: { ok: "Ok" },
  });
const noRecipients = "Recipients not found in selected group.";

function Confirmation({ draft, onClose }: { draft: CustomMessage; onClose(): void }) {
  const { event, poiIds, method, message } = draft;
  const statistics = useService(
    "restMatrelWsUrl",
    "loadRuleDataExportDetails",
    event && eventStatisticsRequest(event),
    {
      ...asOperation("loadRuleDataExportDetails"),
      onSettled: (answer?: Statistics) => answer && totalRecords(answer) === 0 && notify(noRecipients),
    },
  );
  const ofEvent = statistics.isLoading ? "…" : (statistics.error ?? totalRecords(statistics.data));
  const sendNotification = () => {
    onClose();
    void (event
      ? sendToEvent(event.eventNotificationId, method, message)
      : sendToPeople(poiIds, method, message));
  };
  return (
    <>
      <span id="lblConfirmationMessage">Do you want to send following message?</span>
      <DetailList
        details={[
          ["Contact Method:", method.methodCode, "lblContactMethodType"],
          ["Recipient Count:", event ? ofEvent : poiIds.length, "lblAffectedPersonCount"],
          ["Send Message:", message, "lblSendMessage"],
        ]}
      />
      <FormButtons>
        <Button variant="default" onClick={onClose}>
          Cancel
        </Button>
        <Button onClick={sendNotification}>Send</Button>
      </FormButtons>
    </>
  );
}

type Option = [id: string, label: string];

/** Two radio buttons for one flag. */
function Either({
  name,
  label,
  options,
  isSecond,
  onChange,
}: {
  name: string;
  label: string;
  options: [Option, Option];
  isSecond: boolean;
  onChange(isSecond: boolean): void;
}) {
  return (
    <Radio.Group
      name={name}
      label={label}
      value={isSecond ? "1" : "0"}
      onChange={(value) => onChange(value === "1")}
    >
      <Group mt={6}>
        {options.map(([id, text], i) => (
          <Radio key={id} id={name + id} label={text} value={String(i)} />
        ))}
      </Group>
    </Radio.Group>
  );
}

function Recipients({ draft }: { draft: CustomMessage }) {
  const { list, events, event } = draft;
  if (list.error) return <QueryError of={list} />;
  return draft.isGroup ? (
    <NativeSelect
      id="reachoutGroupList"
      label="Event"
      data={events.map(({ eventNotificationId, eventName }) => ({
        value: String(eventNotificationId),
        label: eventName,
      }))}
      value={event?.eventNotificationId ?? ""}
      onChange={({ currentTarget }) => draft.setEvent(Number(currentTarget.value))}
    />
  ) : (
    <MultiChoice
      id="reachoutGroupList"
      label="People"
      searchable
      placeholder={list.isLoading ? "Loading…" : undefined}
      options={draft.people}
      value={draft.poiIds}
      onChange={draft.setPeople}
    />
  );
}

function CustomReachOut() {
  const draft = useCustomMessage();
  const [isConfirming, setConfirming] = useState(false);
  const close = () => setConfirming(false);
  const askForSendNotification = () => {
    if (["", "null"].includes(draft.message.trim())) notify("Please enter message to send.");
    else if (draft.event || draft.poiIds.length > 0) setConfirming(true);
    else notify(draft.isGroup ? noRecipients : "Please select the recipient(s).");
  };
  return (
    <ListPage
      title="Reachout"
      breadcrumb={["Orvix", "Custom Reachout"]}
      actions={<BackButton onClick={redirectToBackPage} />}
    >
      <div className={classes.narrow}>
        <Panel>
          <Fields>
            <Either
              name="rdoReachoutListType"
              label="Send To"
              options={[
                ["Event", "Recipient(s) Group"],
                ["POI", "Recipient(s)"],
              ]}
              isSecond={!draft.isGroup}
              onChange={(isPeople) => draft.setMode(!isPeople)}
            />
            <Recipients draft={draft} />
            <Either
              name="rdoNotificationType"
              label="Notification Type"
              options={[
                ["Sms", "SMS"],
                ["Email", "E-Mail"],
              ]}
              isSecond={draft.isEmail}
              onChange={draft.setEmail}
            />
            <Textarea
              id="notificationMessage"
              label="Message Text"
              withAsterisk
              rows={10}
              maxLength={maxMessageLength}
              value={draft.message}
              onChange={(event) => draft.type(event.currentTarget.value)}
            />
          </Fields>
          <FormButtons>
            <Button onClick={askForSendNotification}>Send</Button>
          </FormButtons>
        </Panel>
      </div>
      <DialogFrame
        id="sendnotificationconfirm"
        title="Send Notification Confirmation"
        opened={isConfirming}
        onClose={close}
      >
        <Confirmation draft={draft} onClose={close} />
      </DialogFrame>
    </ListPage>
  );
}

openInnerPage(<CustomReachOut />, "Orvix - Reachout");
