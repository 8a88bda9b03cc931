import { session } from "../stores";

/** Only a plain page name is followed, never an address. */
export function redirectToBackPage() {
  const page = session.get("sessionFromPageName") ?? "";
  if (page !== "index" && /^[\w-]+$/.test(page)) location.assign(page);
}
