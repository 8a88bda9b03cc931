import { deployment } from "../deployment";
import { pageName } from "../navigation/address";
import type { SignedInUser } from "../signed-in/user";
import { local } from "../stores";
import type { EventKey } from "./events";

type Properties = Record<string, unknown>;

/** Where the events go. Without an address and a project token nothing is recorded or leaves the browser. */
export interface Collector {
  /** `detail` completes the name of an event that the table gives only the start of. */
  track(key: EventKey, properties?: Properties, detail?: string): void;
  identify(id: string): void;
  alias(alias: string, id: string): void;
}

const silent: Collector = { track: () => {}, identify: () => {}, alias: () => {} };
let collector = silent;

/** An analytics error must not break the screen. */
function ignoreErrors(work: () => void) {
  try {
    work();
  } catch (error) {
    console.log(error);
  }
}

export const track: Collector["track"] = (...event) => ignoreErrors(() => collector.track(...event));

/** The common start of two event keys that end in "APISuccess" and "APIFailed". */
export type RequestEvents = {
  [Key in EventKey]: Key extends `${infer Start}APIFailed` ? Start : never;
}[EventKey];

/** For `onSettled`. Any answer counts as a success, also a refusal. */
export const trackOutcome =
  (events: RequestEvents, properties?: Record<string, unknown>) => (answer?: object) =>
    track(`${events}API${answer ? "Success" : "Failed"}` as EventKey, properties);

/** Records the outcome of a request and passes it on. */
export function tracked<Answer extends object>(
  events: RequestEvents,
  request: Promise<Answer>,
  properties?: Record<string, unknown>,
) {
  const record = trackOutcome(events, properties);
  request.then(record, () => record());
  return request;
}

/** Reporters are never identified: the time of a sign-in could reveal who sent an anonymous concern. */
export function trackSignIn(
  { userId, userName, userTypeCode }: Pick<SignedInUser, "userId" | "userName" | "userTypeCode">,
  loginName: string,
) {
  if (userTypeCode === "ST") return track("loginSuccessAPI");
  track("loginSuccessAPI", { "User Id": userId, Email: userName });
  ignoreErrors(() => {
    collector.identify(String(userId));
    collector.alias(loginName, String(userId));
  });
}

/** Turns clicks on tagged elements into events. Only the clicked element itself counts, not what it lies in. */
function onClick({ target }: MouseEvent) {
  if (!(target instanceof HTMLElement)) return;
  const { buttonName, userMenuName, sidebarMenuName } = target.dataset;
  if (buttonName) track(buttonName as EventKey);
  if (userMenuName) track("userMenu", {}, userMenuName);
  if (sidebarMenuName) track("sideBarMenu", {}, sidebarMenuName);
}

/** Analytics is opt-in: on any other page `track` does nothing. A page that reports adds its name here. */
const trackedPages = [
  "index",
  "landing",
  "onboarding",
  "forgot_password",
  "changePassAfterLogin",
  "account-page",
  "voxtrel",
  "messages",
  "inbox",
  "administration",
  "poi",
  "holiday-message",
  "thrumwell",
];

export function startAnalytics(url = deployment.analyticsUrl) {
  if (!trackedPages.includes(pageName())) return;
  document.addEventListener("click", onClick);
  const token = local.get("mixpanelToken");
  if (!url || !token) return;
  const service = import("./service").then(({ analyticsService }) => analyticsService(url, token));
  const later = (work: (service: Collector) => void) => void service.then(work).catch(console.log);
  collector = {
    track: (...event) => later((to) => to.track(...event)),
    identify: (id) => later((to) => to.identify(id)),
    alias: (...names) => later((to) => to.alias(...names)),
  };
}
