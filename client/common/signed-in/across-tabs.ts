import { local, session } from "../stores";

type Person = { userId: number };

const key = "signedInOrOut";
/** The last sign-in or sign-out of this browser, whichever tab it was in. It differs after each. */
export const lastChange = () => local.get(key);
const last = () => local.read<{ userId?: number; sessionId?: number }>(key);
const lastUserId = () => last()?.userId;
const note = (userId: number | undefined, change: object = { change: Math.random() }) =>
  local.write(key, { userId, ...change });

export const noteSignIn = ({ userId, sessionId }: Person & { sessionId: number }) =>
  note(userId, { sessionId });
export const noteSignOut = () => note(undefined);
/** Ends what was typed before a sign-in, and pages that a step back would show. Whoever is signed in stays so. */
export const outdatePages = (userId = lastUserId()) => note(userId);

/** Whether this tab's person has signed out in another tab, or somebody else has signed in there. */
export function hasLeftElsewhere() {
  const user = session.read<Person>("USERINFO");
  return Boolean(user && lastChange()) && lastUserId() !== user?.userId;
}

/** Whether this tab's person has signed in elsewhere since `outdatePages`. */
export const isSignedInAgain = () => Boolean(last()?.sessionId) && !hasLeftElsewhere();

/** Calls back when another tab has signed this one's person out, or somebody else in. */
export const onLeftElsewhere = (leave: () => void) =>
  window.addEventListener("storage", (event) => event.key === key && hasLeftElsewhere() && leave());
