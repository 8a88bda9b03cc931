import { deployment } from "../../../common/deployment";
import { lastLoginName, lastPage } from "../../../common/phone/last-use";
import { local, session } from "../../../common/stores";
import { isTokenExpired } from "../tokens";

export { lastLoginName };

/**
 * Goes on where somebody was when the phone ended the application, as long as the session lasts. What was being written
 * is back in any case. True when the page is being left.
 */
export function resumeSession(): boolean {
  // Another page of ours leads here on purpose, and a link brings its own question.
  const isStart = !document.referrer.startsWith(location.origin) && !location.search;
  if (!isStart) return false;
  const page = lastPage();
  // The tokens of another identity server last minutes, and the session goes on by its cookie.
  const isOver = !deployment.managesElsewhere && local.get("jwtToken") !== null && isTokenExpired();
  if (!page || isOver) return false;
  session.set("isFirstScreen", true);
  location.replace(page);
  return true;
}
