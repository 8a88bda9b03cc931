import { codeDue } from "../../../contract/code-step";
import type { Envelope } from "../../../contract/endpoint";
import { phoneHeader } from "../../../contract/roots";
import type { Answer, Name, Request, Root } from "../../../contract/subjects";
import { topPage } from "../navigation/top-page";
import { phone } from "../phone";
import { checkConnectionCommon } from "../phone/network";
import { showLostNetwork, showLostSession } from "../screen/dialogs";
import { serviceAddress } from "../settings";
import { signedInUser } from "../signed-in/user";
import { isApplication, local } from "../stores";
import { text } from "../texts/labels";
import { randomKey } from "../typed/random-key";

/** The exchange itself failed: no answer, an error status, or something that is not JSON. */
export class RequestFailed extends Error {
  constructor(
    readonly url: string,
    readonly reason: string,
    /** The id in the service's log, where the service still answered. */
    readonly reference?: string,
    /** A proxy has answered in place of the service. */
    readonly isStopped = false,
  ) {
    super(`${url}: ${reason}`);
  }
  /** No answer of the service came at all. */
  get isNetworkLost() {
    return !this.reference && this.reason === "";
  }
}

/** Thrown by a load whose answer is a refusal, so that it never looks like an empty result. */
export class Refused extends Error {
  constructor(readonly answer: Envelope) {
    super(answer.responseMessage);
  }
}

/** The service expects two blanks after "Bearer", and "null" for a missing value. */
export const getJWTHeaders = () => ({
  Authorization: `Bearer  ${local.get("jwtToken")}`,
  Realm: String(local.get("Realm")),
});

interface Options {
  /** Without the token headers: for the pages before sign-in. */
  anonymous?: boolean;
  /**
   * For a save: the service does a retry after a lost answer no second time. A text is the idempotency key of what was
   * typed, where the body does not tell a retry: it may differ, or the same words be meant anew.
   */
  once?: boolean | string;
  /**
   * On a lost session, or a network lost before the sign-in, "leave" opens the entry page. "stay" keeps the page and its
   * form, as any save does; "silent" also shows no dialog, for polling.
   */
  onLoss?: "leave" | "stay" | "silent";
  /** In milliseconds. */
  timeout?: number;
  /** Goes through while the other requests are paused. */
  ignoresPause?: boolean;
}

let paused: Promise<void> | undefined;

/** Holds back the page's requests and their answers until the returned function is called. */
export function pauseRequests() {
  let resume = () => {};
  paused = new Promise((resolve) => {
    resume = resolve;
  });
  return () => {
    paused = undefined;
    resume();
  };
}

async function exchange<T>(
  url: string,
  body: string,
  headers: Record<string, string>,
  // A minute, and a second for every 10 kB sent: a dead connection would hang for minutes.
  timeout = 60_000 + body.length / 10,
): Promise<T> {
  const request = { method: "POST", headers, body, signal: AbortSignal.timeout(timeout) };
  const response = await fetch(url, request).catch(() => {
    throw new RequestFailed(url, "");
  });
  const answer = await response.json().catch(() => undefined);
  if (response.ok && answer !== undefined) {
    // Translate the service's English message where it names a label key.
    if (answer?.messageKey)
      answer.responseMessage = text(answer.messageKey, answer.responseMessage, answer.messageValues);
    return answer;
  }
  const isStopped = [502, 503, 504].includes(response.status) && !answer?.reference;
  throw new RequestFailed(url, isStopped ? "" : response.statusText, answer?.reference, isStopped);
}

/** Never resolves: for callers on a page that is being left. */
const never = () => new Promise<never>(() => {});

/** The idempotency keys of saves that got no answer, by what was sent: the same again is a retry. */
let unanswered: Record<string, string> = {};

function keyFor(sent: string) {
  unanswered[sent] ??= randomKey();
  return unanswered[sent];
}

/** Where another save has changed what is stored, or somebody has looked at it, the same is meant anew. */
export function endRetries() {
  unanswered = {};
}

/**
 * Sends one request to the service. The answer may be a refusal: ask `accepted`.
 * A lost session or network is told here; other failures are thrown as RequestFailed.
 */
export async function callRestWebService<R extends Root, N extends Name<R>>(
  root: R,
  endpoint: N,
  body: Request<R, N>,
  { anonymous, once, onLoss = once ? "stay" : "leave", timeout, ignoresPause }: Options = {},
): Promise<Answer<R, N>> {
  if (paused && !ignoresPause) await paused;
  const url = serviceAddress(root, endpoint);
  if (!checkConnectionCommon()) {
    // Inner pages load again when the network is back.
    const then = onLoss === "leave" && signedInUser() ? "stay" : onLoss;
    if (then !== "silent") showLostNetwork(then);
    if (then === "leave") return never();
    throw new RequestFailed(url, "");
  }
  const payload = JSON.stringify(body);
  const headers = {
    "Content-Type": "application/json; charset=utf-8;",
    ...(anonymous ? {} : getJWTHeaders()),
    ...(isApplication && { [phoneHeader]: phone().platform }),
    ...(once && { "Idempotency-Key": once === true ? keyFor(url + payload) : once }),
  };
  const answer = await exchange<Answer<R, N>>(url, payload, headers, timeout).finally(
    () => !ignoresPause && paused,
  );
  if (once) endRetries();
  if (Number(answer.responseCode) === 401 && !anonymous && onLoss !== "silent") {
    showLostSession(onLoss, reasonOf(answer));
    if (onLoss === "leave") return never();
  }
  if (Number(answer.responseCode) === codeDue && onLoss !== "silent") {
    location.assign(topPage("send-otp"));
    return never();
  }
  return answer;
}

/** True for code 100; narrows the answer to its payload fields. */
export function accepted<A extends Envelope>(answer: A): answer is Required<A> & { responseCode: 100 } {
  return Number(answer.responseCode) === 100;
}

/** Why the service refused, where that is meant for people to read. */
export const reasonOf = ({ messageKey, responseMessage }: Envelope) => (messageKey ? responseMessage : "");

/** A request outside the common form: the code exchange and the realm check of the sign-in. */
export function makeAPICall<T>(url: string, request: unknown = ""): Promise<T> {
  const body = typeof request === "string" ? request : JSON.stringify(request);
  return exchange<T>(url, body, { "Content-Type": "application/json; charset=utf-8" });
}
