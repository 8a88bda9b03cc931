import { session } from "../stores";
import { topPage } from "./top-page";

/** True when the session store holds all these keys. Otherwise it opens the entry page. */
export function requireSessionKeys(...keys: string[]): boolean {
  const hasAll = keys.every((key) => session.get(key));
  if (!hasAll) location.replace(topPage("index"));
  return hasAll;
}

/** The guard `check-valid`: the first password needs an accepted invite code and a chosen login name. */
export const checkValid = () => requireSessionKeys("inviteCodeVal", "UserName");
