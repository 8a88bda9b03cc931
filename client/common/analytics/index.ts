import { deployment } from "../deployment";
import { pageName } from "../navigation/address";
import type { SignedInUser } from "../signed-in/user";
import { local } from "../stores";
import type { EventKey } from "./events";

type Properties = Record<string, unknown>;

export interface Collector {
  /** `detail` completes the name of an event that the table gives only the start of. */
  track(key: EventKey, properties?: Properties, detail?: string): void;
  identify(id: string): void;
  alias(alias: string, id: string): void;
}

/** Missing without an address or a project token: nothing is then recorded or leaves the browser. */
let collector: Promise<Collector> | undefined;

/** An analytics error must not break the screen. */
const collect = (work: (to: Collector) => void) => void collector?.then(work).catch(console.log);

export const track: Collector["track"] = (...event) => collect((to) => to.track(...event));

/** The common start of two event keys that end in "APISuccess" and "APIFailed". */
export type RequestEvents = {
  [Key in EventKey]: Key extends `${infer Start}APIFailed` ? Start : never;
}[EventKey];

/** For `onSettled`. Any answer counts as a success, also a refusal. */
export const trackOutcome = (events: RequestEvents, properties?: Properties) => (answer?: object) =>
  track(`${events}API${answer ? "Success" : "Failed"}` as EventKey, properties);

/** Records the outcome of a request and passes it on. */
export function tracked<Answer extends object>(
  events: RequestEvents,
  request: Promise<Answer>,
  properties?: Properties,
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
  collect((to) => {
    to.identify(String(userId));
    to.alias(loginName, String(userId));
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
  collector = import("./service").then(({ analyticsService }) => analyticsService(url, token));
  collector.catch(console.log);
}
