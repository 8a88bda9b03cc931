import type { Deployment } from "../../contract/deployment";
import { phone } from "./phone";
import { session } from "./stores";

/** The addresses that the service has written into this page. */
export const deployment: Deployment = JSON.parse(
  document.getElementById("deployment")?.textContent ?? "null",
);

/**
 * Keeps people on the one public address, which sign-in returns to and which cookies and stores belong to. Only the
 * browser knows what it asked for: a proxy may ask the service under any name.
 */
function enforcePublicAddress({ rootUrl }: Deployment) {
  const { origin, pathname, search, hash } = location;
  if (phone().platform !== "web" || new URL(rootUrl).origin === origin) return;
  // A proxy may lead back from there, as from http to https. The two would go on for ever.
  const isBack = Date.now() - Number(session.get("movedAt")) < 5000;
  session.set("movedAt", Date.now());
  if (isBack)
    document.body.textContent = `${rootUrl} leads back here. If this is the right address, set PUBLIC_URL to ${origin}/`;
  else location.replace(new URL(pathname + search + hash, rootUrl));
  // Otherwise the page would go on, and spend the code or link that it was opened with.
  throw new Error(`This page opens at ${rootUrl}`);
}

if (deployment) enforcePublicAddress(deployment);
