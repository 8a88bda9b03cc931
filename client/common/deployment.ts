import type { Deployment } from "../../contract/deployment";

/** The addresses that the service has written into this page. */
export const deployment: Deployment = JSON.parse(
  document.getElementById("deployment")?.textContent ?? "null",
);
