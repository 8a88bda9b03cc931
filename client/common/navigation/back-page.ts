import { session } from "../stores";

/** Where "Back" leads, if anywhere. Only a plain page name is followed, never an address. */
export function backPage(): string | undefined {
  const page = session.get("sessionFromPageName") ?? "";
  return page !== "index" && /^[\w-]+$/.test(page) ? page : undefined;
}

export function redirectToBackPage() {
  const page = backPage();
  if (page) location.assign(page);
}
