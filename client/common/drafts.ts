import { linkedPageKey } from "./linked-page";
import { session } from "./stores";
import { signedInUser } from "./user";

const prefix = "draft ";
type Draft = { userId?: number; value: unknown };

/** Unsent input of the signed-in user. It survives navigation, a reload and an expired session, but not a sign-out. */
export function readDraft<T>(name: string): T | undefined {
  const draft = session.read<Draft>(prefix + name);
  if (draft?.userId === signedInUser()?.userId) return draft?.value as T;
  session.remove(prefix + name);
}

export const keepDraft = (name: string, value: unknown) =>
  session.write(prefix + name, { userId: signedInUser()?.userId, value } satisfies Draft);

export const forgetDraft = (name: string) => session.remove(prefix + name);

const names = () => Object.keys(sessionStorage).filter((key) => key.startsWith(prefix));
const kept = () => [...names(), linkedPageKey];

export const hasDrafts = () => names().length > 0;
export const forgetDrafts = () => session.remove(...names());

/** Empties the tab's store for a new sign-in, and keeps what is still wanted after it. */
export function clearButDrafts() {
  const entries = kept().map((name) => [name, session.get(name)] as const);
  session.clear();
  for (const [name, value] of entries) if (value !== null) session.set(name, value);
}
