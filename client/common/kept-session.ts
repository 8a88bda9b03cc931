import { draftGone, draftGrown, draftsOlderThan, hasDrafts } from "./drafts";
import { local, session } from "./stores";
import { signedInUser } from "./user";

const key = "keptSession";
const day = 24 * 60 * 60_000;

interface Kept {
  /** When the application was last used. */
  at: number;
  page: string;
  loginName?: string;
  entries: [name: string, value: string][];
}

/**
 * Phones end an application that lies behind another, also while its camera is open, and the tab's store goes with it.
 * So the device keeps a copy, for this person alone. A browser may be shared: there it ends with the tab.
 */
function keepSession() {
  const entries = Object.entries<string>({ ...sessionStorage });
  // After a sign-out there is neither.
  if (!signedInUser() && !hasDrafts()) return local.remove(key);
  const loginName = signedInUser()?.loginName ?? keptName();
  const keep = (entries: Kept["entries"]) =>
    local.write(key, { at: Date.now(), page: location.pathname + location.search, loginName, entries });
  try {
    keep(entries);
  } catch {
    // No room for a picture: the page says so, and asks for it again.
    keep(entries.filter(([name]) => !name.endsWith(" file")));
  }
}

export function followSession() {
  document.addEventListener("visibilitychange", () => document.hidden && keepSession());
  window.addEventListener("pagehide", keepSession);
  // Android writes its stores seconds later, and may have ended the application by then.
  let soon: ReturnType<typeof setTimeout> | undefined;
  draftGrown.subscribe(() => {
    clearTimeout(soon);
    soon = setTimeout(keepSession, 1000);
  });
  // What has been sent must not come back.
  draftGone.subscribe(keepSession);
}

function kept(): Kept | undefined {
  const found = local.read<Kept>(key);
  if (found && Date.now() - found.at < day) return found;
  local.remove(key);
}

/** Who used the application last, and has not signed out. */
export const keptName = () => kept()?.loginName;

/** Brings the tab's store back, and gives the page that was open. Nothing when nobody was signed in. */
export function restoreSession(): string | undefined {
  const { page, entries = [] } = kept() ?? {};
  for (const [name, value] of entries) session.set(name, value);
  session.remove(...draftsOlderThan(day));
  return signedInUser() && page;
}
