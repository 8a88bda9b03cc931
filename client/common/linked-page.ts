import { session } from "./stores";

/** Kept when the entry page empties the session store. */
export const linkedPageKey = "linkedPage";

/** A link to one concern, as mails hold it, still leads there after the sign-in, and so does a founder's first link. */
export function keepLinkedPage() {
  const [page = ""] = location.pathname.split("/").slice(-1);
  if (/[?&]concern=\d+|^\?first$/.test(location.search)) session.set(linkedPageKey, page + location.search);
}

export function takeLinkedPage(): string | undefined {
  const page = session.get(linkedPageKey);
  session.remove(linkedPageKey);
  // Only an inner page, never an address elsewhere.
  return page && /^[\w-]+\?/.test(page) ? page : undefined;
}
