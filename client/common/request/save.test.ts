/*
 * Overlaps two saves with the same endpoint and body, holding back the first answer until the
 * second call is made.
 */
import { afterEach, expect, test, vi } from "vitest";
import { save } from "./save";

afterEach(() => vi.unstubAllGlobals());

test("a save that is under way is neither asked about nor sent a second time", async () => {
  // Takes over the resolver of the pending fetch, so the test decides when the answer arrives.
  let respond = (_response: Response) => {};
  const fetch = vi.fn(
    () =>
      new Promise((resolve) => {
        respond = resolve;
      }),
  );
  vi.stubGlobal("fetch", fetch);
  const first = save("restAdminWsUrl", "loadClients", {});
  const second = save("restAdminWsUrl", "loadClients", {}, { ask: "Are you sure?" });
  expect(document.querySelector("dialog")).toBeNull();
  respond(Response.json({ responseCode: 100, responseMessage: "" }));
  expect(await first).toBeDefined();
  expect(await second).toBeUndefined();
  expect(fetch).toHaveBeenCalledOnce();
});
