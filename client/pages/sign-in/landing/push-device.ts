import { isMobileDevice, phone } from "../../../common/phone";
import { checkConnectionCommon } from "../../../common/phone/network";
import { callRestWebService } from "../../../common/request";
import { showDialog, showLostNetwork } from "../../../common/screen/dialogs";
import { currentUser } from "../../../common/signed-in/user";

/** The service stores a phone by its token, and not where it is. Two fields carry other things than their names say. */
async function savePushNotification(deviceToken: string) {
  const { userId, clientId, projectId } = currentUser();
  const { platform } = phone();
  const device = {
    deviceToken,
    devicetype: platform,
    email: platform,
    username: String(userId),
    clientid: String(clientId),
    latitude: "0.00",
    longitude: "0.00",
    projectId: String(projectId),
  };
  await callRestWebService("restConfigurationWsUrl", "savePushNotification", device, {
    onLoss: "stay",
  }).catch((error) => showLostNetwork("stay", error));
}

/** Registers this phone for pushes, and each new token that it gets while the page is open. */
export function registerPushDevice() {
  if (!isMobileDevice()) return;
  if (!checkConnectionCommon()) return showLostNetwork("leave");
  const { platform, registerPush, onPush, playSound, setBadge } = phone();
  registerPush((token) => void savePushNotification(token)).catch((error) => {
    if (platform === "ios") void showDialog({ id: "account-modal", message: `error = ${error}` });
    else console.log(error);
  });
  if (platform !== "ios") return;
  onPush(({ alert, sound, badge }) => {
    if (alert) void showDialog({ id: "account-modal", message: alert });
    if (sound) playSound(sound);
    if (badge !== undefined) setBadge(badge);
  });
}
