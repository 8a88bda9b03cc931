import { isStatus, type Status } from "./statuses";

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
