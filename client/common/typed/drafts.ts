import { linkedPageKey } from "../navigation/linked-page";
import { companyKey } from "../signed-in/company";
import { portalKeys, signedInUser } from "../signed-in/user";
import { session } from "../stores";
import { randomKey } from "./random-key";

const prefix = "draft ";
type Draft = { userId?: number; value: unknown; at?: number };

const shown = new Set<string>();
/** The drafts that this page shows, as they are now. */
export const shownDrafts = () => [...shown].map(session.get);

/** Unsent input of the signed-in user. It survives navigation, a reload and an expired session, but not a sign-out. */
export function readDraft<T>(name: string): T | undefined {
  shown.add(prefix + name);
  const draft = session.read<Draft>(prefix + name);
  if (draft?.userId === signedInUser()?.userId) return draft?.value as T;
  session.remove(prefix + name);
}

/**
 * The idempotency key of what was typed. It differs whenever something was typed, also the same words again. So nothing is
 * stored twice that Firefox shows once more, going back, as it was before it was sent.
 */
export function draftKey(...names: string[]): string {
  const parts = names.flatMap((name) => {
    const at = session.read<Draft>(prefix + name)?.at;
    return at ? [name, at] : [];
  });
  return parts.join(" ") || randomKey();
}

export function writeDraft(name: string, value: unknown) {
  // A page writes again what it has just read: that makes it no younger.
  const isKnown = JSON.stringify(readDraft(name)) === JSON.stringify(value);
  const draft = { userId: signedInUser()?.userId, value, at: Date.now() } satisfies Draft;
  if (!isKnown) session.write(prefix + name, draft);
}

export const forgetDraft = (name: string) => session.remove(prefix + name);

const names = () => session.names().filter((key) => key.startsWith(prefix));
/** The sign-in that is under way in this tab. */
export const attemptKey = "signIn";
/** When the application was last used, by whom and on which page. */
export const lastUseKey = "lastUse";

const writtenAt = (name: string) => session.read<Draft>(name)?.at ?? 0;
export const draftsOlderThan = (age: number) => names().filter((name) => Date.now() - writtenAt(name) > age);
const newestFirst = () => names().sort((one, other) => writtenAt(other) - writtenAt(one));
/** The concern that a responder was answering last, if any. */
export const answeredConcern = () =>
  newestFirst()
    .map((name) => /^draft (?:question|response) (\d+)/.exec(name)?.[1])
    .find(Boolean);
/** The conversation that the messages open with. */
export const threadKey = "thread";
/** The own concern to which a reporter was replying, if that was written last. */
export const repliedConcern = () =>
  Number(/^draft reply (\d+)/.exec(newestFirst()[0] ?? "")?.[1]) || undefined;
export const hasDrafts = () => names().length > 0;

/** After a session has run out, somebody else may sign in at the same tab. */
export const forgetDraftsOfOthers = (userId: number) =>
  session.remove(...names().filter((name) => session.read<Draft>(name)?.userId !== userId));

/** Empties the tab's store for a new sign-in, but for what is still wanted after it. */
export function clearButDrafts() {
  const wanted = [...names(), linkedPageKey, attemptKey, lastUseKey, companyKey];
  if (signedInUser()) wanted.push(...portalKeys);
  session.remove(...session.names().filter((name) => !wanted.includes(name)));
}
