import { isStatus, type Status } from "./statuses";

/** The tab that the page's address names. */
export function tabOfAddress(): Status {
  const tab = new URLSearchParams(location.search).get("tab");
  return isStatus(tab) ? tab : "New";
}

/** The concern that a mail's link names. */
export function concernOfAddress(): number | undefined {
  return Number(new URLSearchParams(location.search).get("concern")) || undefined;
}

/** The word that a search on another of the older pages was about; empty where that search has ended. */
export const wordOfAddress = () => new URLSearchParams(location.search).get("word") ?? undefined;

/** Once it is shown, the address stands for the list again. */
export function forgetAsked(name: "concern" | "word") {
  const address = new URL(location.href);
  address.searchParams.delete(name);
  history.replaceState(history.state, "", address);
}

/** The other parameters stay, so that the page can be loaded again and shared as it stands. */
export function writeTab(status: Status) {
  if (status === tabOfAddress()) return;
  const address = new URL(location.href);
  address.searchParams.delete("tab");
  address.searchParams.append("tab", status);
  history.replaceState(history.state, "", address);
}
