import { pageName } from "../navigation/address";
import { session } from "../stores";
import { randomKey } from "../typed/random-key";
import { MixPanelEvents } from "./events";
import type { Collector } from "./index";

/** Pages whose events may carry a user id. Other pages can lead to the user's own concerns. */
const namedPages = ["index", "thrumwell", "inbox", "administration", "poi", "holiday-message"];
const nameKey = "analyticsUserId";

/** A random id for this page load only. */
const anonymousId = `page-${randomKey()}`;

/**
 * An event's user id. Events on the way to the report screen, menu clicks included, have none: their time could
 * identify an anonymous reporter.
 */
function distinctIdOf(event: string): string {
  const mayBeNamed = namedPages.includes(pageName()) && !event.startsWith("[Sidebar Menu]");
  return (mayBeNamed && session.get(nameKey)) || anonymousId;
}

/** Sends events in batches, in the HTTP form of Mixpanel. */
export function analyticsService(url: string, token: string): Collector {
  const waiting: object[] = [];
  const send = () => {
    const data = JSON.stringify(waiting.splice(0));
    // A form post in no-cors mode needs no CORS headers and logs no errors.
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
    const $insert_id = randomKey();
    waiting.push({
      event,
      properties: { token, time: Date.now(), $insert_id, distinct_id: person, ...properties },
    });
    if (waiting.length === 1) setTimeout(() => waiting.length > 0 && send(), 5000);
    if (waiting.length === 40) send();
  };
  const track = (event: string, properties = {}) => record(event, distinctIdOf(event), properties);
  track("$mp_web_page_view", {
    current_page_title: document.title,
    current_domain: location.hostname,
    current_url_path: location.pathname,
  });
  return {
    // A clicked button may have a name that is no event's.
    track: (key, properties, detail = "") =>
      key in MixPanelEvents && track(MixPanelEvents[key] + detail, properties),
    // The entry page empties the session store: the next sign-in starts without a name.
    identify: (id) => session.set(nameKey, id),
    alias: (alias, id) => record("$create_alias", id, { alias }),
  };
}
