import { session } from "../stores";

/** Kept when the entry page empties the session store. */
export const linkedPageKey = "linkedPage";

/** Opens the entry page from one that needs somebody signed in. */
export function leaveForSignIn() {
  const [page = ""] = location.pathname.split("/").slice(-1);
  session.set(linkedPageKey, page + location.search);
  location.replace("../index");
}

export const hasLinkedPage = () => session.get(linkedPageKey) !== null;

/**
 * The page that was opened in a new tab. After somebody has typed a password, only a mail's link to a concern and a founder's
 * first links lead there: any other page may be one that somebody else has left.
 */
export function takeLinkedPage(goesOn = false): string | undefined {
  const page = session.get(linkedPageKey);
  session.remove(linkedPageKey);
  // Only an inner page, never an address elsewhere.
  return page && (goesOn ? /^[\w-]+(\?|$)/ : /^[\w-]+\?(first$|(.*&)?concern=\d)/).test(page)
    ? page
    : undefined;
}
