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

const working = new Set<string>();

/** The page's links to this service that lead nowhere. A redirect counts: unknown addresses get one to the entry page. */
export async function deadLinks(page: Page) {
  const addresses = await page
    .locator("a[href]")
    .evaluateAll((links: HTMLAnchorElement[]) =>
      links.filter((link) => link.origin === location.origin).map((link) => link.origin + link.pathname),
    );
  for (const address of addresses)
    if (!working.has(address) && (await page.request.get(address, { maxRedirects: 0 })).ok())
      working.add(address);
  return addresses.filter((address) => !working.has(address));
}
