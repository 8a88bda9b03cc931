import type { EventKey } from "./events";
import { track } from "./index";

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
