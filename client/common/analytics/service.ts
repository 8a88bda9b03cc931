import { session } from "../stores";
import { pageName } from "../top-page";
import type { Collector } from "./index";

/** Where people sign in, answer concerns or administer. Elsewhere they may raise or follow one of their own. */
const namedPages = ["index", "thrumwell", "inbox", "administration", "poi", "holiday-message"];
const nameKey = "analyticsUserId";

/** Of this page load only: nothing links it to the page before or after. */
const nobody = `page-${Math.random().toString(36).slice(2)}`;

/**
 * Who an event belongs to. The time at which somebody opened the report screen and sent is enough to tell who
 * raised an anonymous concern, so nothing that leads there carries a name, the menu's clicks included.
 */
function personOf(event: string): string {
  const mayBeNamed = namedPages.includes(pageName()) && !event.startsWith("[Sidebar Menu]");
  return (mayBeNamed && session.get(nameKey)) || nobody;
}

/** Sends events in batches, in the HTTP form of Mixpanel. */
export function analyticsService(url: string, token: string): Collector {
  const waiting: object[] = [];
  const send = () => {
    const data = JSON.stringify(waiting.splice(0));
    // As a form and without reading the answer, it needs no permission of the other server and leaves no error.
    void fetch(`${url}track?ip=0`, {
      method: "POST",
      body: new URLSearchParams({ data }),
      mode: "no-cors",
      credentials: "omit",
      referrerPolicy: "no-referrer",
      keepalive: true,
    }).catch(() => {});
  };
  addEventListener("pagehide", () => waiting.length > 0 && send());

  const record = (event: string, person: string, properties: Record<string, unknown>) => {
    const $insert_id = Math.random().toString(36).slice(2);
    waiting.push({
      event,
      properties: { token, time: Date.now(), $insert_id, distinct_id: person, ...properties },
    });
    if (waiting.length === 1) setTimeout(() => waiting.length > 0 && send(), 5000);
    if (waiting.length === 40) send();
  };
  const track = (event: string, properties = {}) => record(event, personOf(event), properties);
  track("$mp_web_page_view", {
    current_page_title: document.title,
    current_domain: location.hostname,
    current_url_path: location.pathname,
  });
  return {
    track,
    // The entry page empties the session store: the next sign-in starts without a name.
    identify: (id) => session.set(nameKey, id),
    alias: (alias, id) => record("$create_alias", id, { alias }),
  };
}
