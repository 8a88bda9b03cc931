import { Button } from "@mantine/core";
import { useState } from "react";
import { backPage, redirectToBackPage } from "../../../common/navigation/back-page";
import { asOperation } from "../../../common/request/answer-texts";
import { useService } from "../../../common/request/use-service";
import { confirmation, showDialog } from "../../../common/screen/dialogs";
import { openInnerPage } from "../../../frame/inner-page";
import { DetailList } from "../../../parts/detail-list";
import { DialogFrame } from "../../../parts/dialog-frame";
import { FormButtons } from "../../../parts/form/record-form";
import { ListPage, Panel } from "../../../parts/list-page";
import { eventStatisticsRequest, type Statistics, totalRecords } from "../../rules/shared";
import { BackButton } from "../back-button";
import { MessageFields } from "./message-fields";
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

/** The event, or the names of the picked people. */
function recipientsOf({ event, people, poiIds }: CustomMessage) {
  if (event) return event.eventName;
  const picked = new Set(poiIds);
  const names = people.filter(({ value }) => picked.has(value)).map(({ label }) => label);
  return (
    // biome-ignore lint/a11y/noNoninteractiveTabindex: what scrolls must be reached by the keyboard.
    <section className={classes.recipients} aria-label="Recipient(s)" tabIndex={0}>
      {names.join("\n")}
    </section>
  );
}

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
          ["Recipient(s):", recipientsOf(draft), "lblRecipients"],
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
      actions={backPage() && <BackButton onClick={redirectToBackPage} />}
    >
      <div className={classes.narrow}>
        <Panel>
          <MessageFields draft={draft} />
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
