import { callRestWebService } from "../request";
import { restored } from "../signal";

const lock = "signed-in page";
const everyMinutes = 10;

/** Ends with the page. Chromium freezes no page in the background that holds a lock. */
function holdLock() {
  // A frame, such as the word cloud, is no page of its own.
  if (window !== top) return;
  const untilLeft = () => new Promise((release) => addEventListener("pagehide", release, { once: true }));
  // Missing where the service is not reached by https.
  navigator.locks?.request(lock, { mode: "shared" }, untilLeft).catch(console.log);
}

/** A page that holds a lock stays out of the back/forward cache. A step back loads it anew. */
export const stayUncached = () =>
  void navigator.locks?.request("uncached", { mode: "shared" }, () => new Promise(() => {})).catch(() => {});

/** A page with somebody signed in prolongs the session, seen or not, and opens further tabs of the browser. */
export function holdSession() {
  holdLock();
  restored.subscribe(holdLock);
  const prolong = () => callRestWebService("restAdminWsUrl", "continueSession", {}, { onLoss: "silent" });
  setInterval(() => prolong().catch(console.log), everyMinutes * 60_000);
}

/** How many pages of this browser have somebody signed in. At a shared computer, the session ends with the last one. */
export async function countOpenPages(): Promise<number> {
  const { held = [] } = (await navigator.locks?.query()) ?? {};
  return held.filter(({ name }) => name === lock).length;
}
