import { topPage } from "../../../common/navigation/top-page";
import { session } from "../../../common/stores";

/** True when the session store holds all these keys. Otherwise it opens the entry page. */
export function requireSessionKeys(...keys: string[]): boolean {
  const hasAll = keys.every((key) => session.get(key));
  if (!hasAll) location.replace(topPage("index"));
  return hasAll;
}
