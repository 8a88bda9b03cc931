import { text } from "./labels";
import { isMobileDevice, phone } from "./phone";
import { session } from "./stores";

const online = ["unknown", "ethernet", "wifi", "2g", "3g", "4g", "cellular"];

/** Desktop browsers always count as online, and so does a phone that cannot tell. */
export function checkConnectionCommon(): boolean {
  if (!isMobileDevice()) return true;
  try {
    return online.includes(phone().connectionType());
  } catch (error) {
    console.log(error);
    return true;
  }
}

/** Built in, because the labels may have failed to load. */
const messages: Record<string, string> = {
  "11": "Netwerkconnectiviteit is niet beschikbaar",
  "24": "La conectividad de red no está disponible",
};

export const getMessageNetwokErrorCommon = () =>
  messages[session.get("sessionLanguageId") ?? ""] ??
  text("network_lost", "Network Connectivity is UnAvailable");
