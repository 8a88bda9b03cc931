import { type PushMessage, phone } from "../common/phone";
import { onShowMsgDialog, showDialog } from "../common/screen/dialogs";
import { text } from "../common/texts/labels";
import { followPushes } from "./waiting-pushes";

let shown = "";

function showPush(message: string) {
  shown = message;
  const open = document.getElementById("pushconfirmMsg");
  if (open) open.textContent = message;
  else
    void showDialog({
      id: "pushNotifcationModal",
      textId: "pushconfirmMsg",
      title: text("footer_push_header", "Quorvane® Notification"),
      message,
      buttons: { close: text("default_close", "Close") },
    });
}

let act = showPush;

/** Runs `action` in place of the push dialog, for screens that reload on a push. Returns the clean-up function. */
export function onPushHere(action: () => void) {
  act = action;
  return () => {
    act = showPush;
  };
}

/** A push on an iPhone. The text, the sound and the badge come each by itself or together. */
function onNotificationAPN({ alert, sound, badge }: PushMessage) {
  if (alert) act(alert);
  if (sound) phone().playSound(sound);
  if (badge)
    phone()
      .setBadge(badge)
      .catch((error) => onShowMsgDialog(`error = ${error}`));
}

/** A push on Android, whose text stands under this name. */
const onNotification = ({ payload }: { payload: { price?: string } }) => act(payload.price ?? "");

const otherTabs = new BroadcastChannel("pushes");
// Tabs share a session, and only one of them gets its pushes.
otherTabs.onmessage = ({ data }) => act !== showPush && act(data);

/** Several at once share a dialog, also with those that still stand in it. */
function showWaiting(messages: string[]) {
  // Not read from the dialog, which the browser may have translated.
  const unread = document.getElementById("pushconfirmMsg") ? shown.split("\n") : [];
  const alert = [...new Set([...unread, ...messages])].join("\n");
  onNotificationAPN({ alert });
  otherTabs.postMessage(alert);
}

export function startPushes() {
  // The phone's push service calls the two by name.
  Object.assign(window, { onNotificationAPN, onNotification });
  phone().onPush(onNotificationAPN);
  followPushes(showWaiting);
}
