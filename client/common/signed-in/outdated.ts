import type { Answer } from "../../../contract/subjects";
import { deployment } from "../deployment";
import { local, session } from "../stores";
import { signedInUser } from "./user";

type Standing = Required<Answer<"restConfigurationWsUrl", "takePushMessages">>["standing"];

/** Notices where somebody is more, less or elsewhere than at the sign-in, whose menus this tab has. */
export function compareStanding(standing: Standing) {
  const known: Partial<Standing> = signedInUser() ?? standing;
  const keys = Object.keys(standing) as (keyof Standing)[];
  if (keys.some((key) => known[key] !== standing[key])) session.set("hasNewStanding", "Y");
}

/** The entry page then stores the menus anew, and empties the rest of the session store. */
export const hasNewStanding = () => session.get("hasNewStanding") !== null;

/** To be called once the screen texts are loaded. */
export const noteTexts = () => local.set("textsVersion", deployment.textsVersion);

/** Whether there was an upgrade since the texts were loaded. True once: where the new ones do not come, the old ones do. */
export function hasOldTexts() {
  const isOld = local.get("textsVersion") !== String(deployment.textsVersion);
  noteTexts();
  return isOld;
}
