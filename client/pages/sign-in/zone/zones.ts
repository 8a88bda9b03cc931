import { type ZoneList, type ZoneServer, zoneDirectoryPath } from "../../../../contract/zones";
import { deployment } from "../../../common/deployment";
import { makeAPICall } from "../../../common/request";
import { whileBusy } from "../../../common/screen/busy";
import { showError } from "../../../common/screen/dialogs";
import { local, session } from "../../../common/stores";
import { showFailedExchange } from "../login-answer";

/** The zone directory has addresses of its own; the sign-in that follows replaces them. */
export function storeDirectorySettings() {
  const root = deployment.zoneDirectory;
  const services = `${root}VoxtrelCentralws/services/restapi/`;
  const settings = {
    recordsPerPage: "20",
    rootUrl: root,
    restWsUrl: services,
    sessionFromPageName: "index",
    restAdminWsUrl: `${services}Administration/`,
    restUserProfileValidationWsUrl: root + zoneDirectoryPath,
    clientImageResourcePath: `${root}resources/images/`,
  };
  for (const [key, value] of Object.entries(settings)) session.set(key, value);
}

const directory = <T>(endpoint: string, request?: unknown) =>
  makeAPICall<T>(`${session.get("restUserProfileValidationWsUrl")}${endpoint}`, request).catch(
    showFailedExchange,
  );

export async function loadZones() {
  const answer = await directory<ZoneList>("loadZones");
  return Number(answer?.responseCode) === 100 ? (answer?.zoneList ?? []) : [];
}

/** Tells this browser from others: the directory remembers its zone by it. */
function deviceId(): string {
  const known = session.get("sessionDeviceUDID") ?? local.get("deviceUDID");
  const id = known ?? Array.from(crypto.getRandomValues(new Uint8Array(16)), (b) => b.toString(16)).join("");
  local.set("deviceUDID", id);
  session.set("sessionDeviceUDID", id);
  return id;
}

/** Stores the zone's server for the sign-in that follows. */
export async function registerDevice(zoneId: string) {
  const request = { deviceId: deviceId(), zoneId };
  const answer = await whileBusy(() => directory<ZoneServer>("saveOrUpdateDevice", request));
  if (!answer) return;
  if (!answer.baseUrl) return void showError(answer.responseMessage);
  session.set("sessionRootURL", answer.baseUrl);
  session.set("sessionZoneId", zoneId);
  // A zone elsewhere has this page too, and its sessions are open there only.
  const signInPage = new URL("CVoxtrelApp/login", answer.baseUrl);
  location.assign(signInPage.origin === location.origin ? "login" : signInPage);
}
