import type { Deployment } from "../../contract/deployment";
import { isApplication } from "./stores";

/** The addresses that the service has written into this page. */
export const deployment: Deployment = JSON.parse(
  document.getElementById("deployment")?.textContent ?? "null",
);

/** Browsers keep the end of an address through redirects, so it comes back where the public address leads back. */
const moved = "~moved";

/**
 * Keeps people on the one public address, which sign-in returns to and which cookies and stores belong to. Only the
 * browser knows what it asked for: a proxy may ask the service under any name.
 */
function enforcePublicAddress({ rootUrl }: Deployment) {
  const { origin, pathname, search, hash } = location;
  const hasMoved = hash.endsWith(moved);
  if (hasMoved)
    history.replaceState(
      history.state,
      "",
      pathname + search + hash.slice(0, -moved.length).replace(/^#$/, ""),
    );
  if (isApplication || new URL(rootUrl).origin === origin) return;
  // As from http to https: the two would go on for ever.
  if (hasMoved)
    document.body.textContent = `${rootUrl} leads back here. If this is the right address, set PUBLIC_URL to ${origin}/`;
  else location.replace(new URL(`${pathname}${search}${hash || "#"}${moved}`, rootUrl));
  // Otherwise the page would go on, and spend the code or link that it was opened with.
  throw new Error(`This page opens at ${rootUrl}`);
}

if (deployment) enforcePublicAddress(deployment);
