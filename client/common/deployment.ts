import type { Deployment } from "../../contract/deployment";
import { phone } from "./phone";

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
  location.replace(new URL(pathname + search + hash, rootUrl));
  // Otherwise the page would go on, and spend the code or link that it was opened with.
  throw new Error(`This page opens at ${rootUrl}`);
}

if (deployment) enforcePublicAddress(deployment);
