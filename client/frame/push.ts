import { onShowMsgDialog, showDialog } from "../common/dialogs";
import { text } from "../common/labels";
import { type PushMessage, phone } from "../common/phone";

function showPush(message: string) {
  const open = document.getElementById("pushconfirmMsg");
  if (open) open.textContent = message;
  else
    void showDialog({
      id: "pushNotifcationModal",
      textId: "pushconfirmMsg",
      title: text("footer_push_header", "Quorvane® Nofitication"),
      message,
      buttons: { close: text("default_close", "Close") },
    });
}

let act = showPush;

/**
 * For screens that show by themselves what a push tells of: they load it anew, and no dialog opens.
 * Gives the function that ends it, as an effect wants it.
 */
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

export function startPushes() {
  // The phone's push service calls the two by name.
  Object.assign(window, { onNotificationAPN, onNotification });
  phone().onPush(onNotificationAPN);
  void import("./waiting-pushes").then(({ followPushes }) => followPushes(onNotificationAPN));
}
