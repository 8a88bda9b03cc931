import { session } from "./stores";
import { signedInUser } from "./user";

const prefix = "draft ";
type Draft = { userId?: number; value: unknown };

/**
 * What somebody has typed and not sent yet. It outlives a wrong tap, a phone that has put the page away to make
 * room for its camera, and a session that ran out; not a sign-out, and nobody else sees it.
 */
export function readDraft<T>(name: string): T | undefined {
  const draft = session.read<Draft>(prefix + name);
  if (draft?.userId === signedInUser()?.userId) return draft?.value as T;
  session.remove(prefix + name);
}

export const keepDraft = (name: string, value: unknown) =>
  session.write(prefix + name, { userId: signedInUser()?.userId, value } satisfies Draft);

export const forgetDraft = (name: string) => session.remove(prefix + name);

const names = () => Object.keys(sessionStorage).filter((key) => key.startsWith(prefix));

export const hasDrafts = () => names().length > 0;
export const forgetDrafts = () => session.remove(...names());

/** Empties the tab's store for a new sign-in. */
export function clearButDrafts() {
  const drafts = names().map((name) => [name, session.get(name)] as const);
  session.clear();
  for (const [name, draft] of drafts) session.set(name, draft);
}
