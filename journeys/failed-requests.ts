import type { Page } from "@playwright/test";
import { servicesPath } from "../contract/roots";

/** Refusals that no page should meet when it is merely opened by somebody who may. */
const refusals = [400, 401, 403, 404, 428, 429];

export function watchRequests(page: Page) {
  const failed: string[] = [];
  page.on("requestfailed", (request) => {
    if (request.failure()?.errorText !== "net::ERR_ABORTED") failed.push(`failed: ${request.url()}`);
  });
  page.on("response", async (response) => {
    const answer = response.url().includes(servicesPath) && (await response.json().catch(() => undefined));
    if (response.status() >= 400 || refusals.includes(answer?.responseCode))
      failed.push(`${answer?.responseCode ?? response.status()}: ${response.url()}`);
  });
  return failed;
}
