import { type EventKey, MixPanelEvents } from "./events";
import { local } from "./stores";

type Properties = Record<string, unknown>;

/** Where the events go. Without a project token nothing is recorded and nothing leaves the browser. */
interface Collector {
  track(event: string, properties?: Properties): void;
  identify(id: string): void;
  alias(alias: string, id: string): void;
}

const silent: Collector = { track: () => {}, identify: () => {}, alias: () => {} };
let collector = silent;

/** Set by the module that speaks to the deployment's analytics service, and by tests. */
export function setCollector(other: Collector) {
  collector = other;
}

/** Tracking never disturbs the screen that does it. */
function quietly(work: () => void) {
  try {
    work();
  } catch (error) {
    console.log(error);
  }
}

export const track = (key: EventKey, properties: Properties = {}) =>
  trackName(MixPanelEvents[key], properties);
/** For names that are built as they occur, from a prefix of the table. */
export const trackName = (event: string, properties: Properties = {}) =>
  quietly(() => collector.track(event, properties));

export function identifyUser(id: string, alias: string) {
  quietly(() => {
    collector.identify(id);
    collector.alias(alias, id);
  });
}

/** Turns clicks on tagged elements into events. Only the clicked element itself counts, not what it lies in. */
function onClick({ target }: MouseEvent) {
  if (!(target instanceof HTMLElement)) return;
  const { buttonName, userMenuName, sidebarMenuName } = target.dataset;
  if (buttonName && buttonName in MixPanelEvents) track(buttonName as EventKey);
  if (userMenuName) trackName(MixPanelEvents.userMenu + userMenuName);
  if (sidebarMenuName) trackName(MixPanelEvents.sideBarMenu + sidebarMenuName);
}

export function startAnalytics() {
  document.addEventListener("click", onClick);
  return Boolean(local.get("mixpanelToken"));
}
