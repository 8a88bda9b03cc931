import { isStatus, type Status } from "./statuses";

/** Starts the inbox afresh on a tab, after a change of a concern's status; the note says what happened. */
export type Reopen = (status: Status, note?: string) => void;

/** The tab that the page's address names. */
export function tabOfAddress(): Status {
  const tab = new URLSearchParams(location.search).get("tab");
  return isStatus(tab) ? tab : "New";
}

/** Keeps the other parameters, so that the page can be loaded again and shared as it stands. */
export function writeTab(status: Status) {
  if (status === tabOfAddress()) return;
  const address = new URL(location.href);
  address.searchParams.delete("tab");
  address.searchParams.append("tab", status);
  history.replaceState(history.state, "", address);
}
