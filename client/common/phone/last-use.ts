import { signedInUser } from "../signed-in/user";
import { session } from "../stores";
import { answeredConcern, draftsOlderThan, lastUseKey } from "../typed/drafts";

const day = 24 * 60 * 60_000;

interface Use {
  at: number;
  page: string;
  loginName: string;
}

function noteUse() {
  const { loginName } = signedInUser() ?? {};
  if (!loginName) return;
  const page = location.pathname + location.search;
  session.write(lastUseKey, { at: Date.now(), page, loginName } satisfies Use);
}

export function followSession() {
  noteUse();
  document.addEventListener("visibilitychange", noteUse);
}

/** Who used the application last, and has not signed out. */
export const lastLoginName = () => session.read<Use>(lastUseKey)?.loginName;

/** The page that was open when the phone ended the application, if somebody is signed in. The device forgets all after a day. */
export function lastPage(): string | undefined {
  const { at = 0, page } = session.read<Use>(lastUseKey) ?? {};
  if (Date.now() - at > day) session.clear();
  session.remove(...draftsOlderThan(day));
  const answered = page?.endsWith("/inbox") && answeredConcern();
  return signedInUser() && (answered ? `${page}?concern=${answered}` : page);
}
