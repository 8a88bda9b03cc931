import type { Page } from "@playwright/test";

export const refusal = "You have no permission to do this.";

/** The next request to this endpoint is refused, as after a right was taken away, or with the given code. */
export const refuseOnce = (page: Page, endpoint: string, responseCode = 403) =>
  page.route(
    `**/${endpoint}`,
    (route) => route.fulfill({ json: { responseCode, responseMessage: refusal } }),
    {
      times: 1,
    },
  );

/** The next request to this endpoint arrives, but its answer does not. */
export const loseAnswer = (page: Page, endpoint: string) =>
  page.route(`**/${endpoint}`, (route) => route.fetch().then(() => route.abort()), { times: 1 });

/** The next request to this endpoint waits until the returned function is called. */
export async function holdBack(page: Page, endpoint: string) {
  let release = () => {};
  const released = new Promise<void>((resolve) => {
    release = resolve;
  });
  let isFirst = true;
  // Not `times: 1`: once its last route has expired, the driver lets the held request go.
  await page.route(`**/${endpoint}`, async (route) => {
    const wait = isFirst && released;
    isFirst = false;
    await wait;
    await route.fallback();
  });
  return release;
}
