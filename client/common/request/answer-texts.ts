import type { Envelope } from "../../../contract/endpoint";
import { getMessageNetwokErrorCommon } from "../phone/network";
import type { RequestFailed } from "./index";

/** A screen's own words for what a request may bring. Without them, the service's message is shown. */
export interface AnswerTexts {
  /** By the answer's code. */
  [code: number]: string | ((answer: Envelope) => string) | undefined;
  /** For a refusal whose code has no text, unless the service gives a reason that is meant for people. */
  refused?: string;
  /** For an exchange that broke down. */
  failure?: string | ((error: RequestFailed) => string);
}

export function textOfCode(answer: Envelope, texts: AnswerTexts = {}): string | undefined {
  const own = texts[Number(answer.responseCode)];
  return typeof own === "function" ? own(answer) : own;
}

export function refusalText(answer: Envelope, texts: AnswerTexts = {}): string {
  const hasReason = answer.messageKey || Number(answer.responseCode) === 400;
  return textOfCode(answer, texts) ?? (hasReason ? undefined : texts.refused) ?? answer.responseMessage;
}

export function failureText(error: RequestFailed, { failure }: AnswerTexts = {}): string {
  return (typeof failure === "function" ? failure(error) : failure) ?? getMessageNetwokErrorCommon(error);
}

/** The failure text of the screens that name the operation which broke down. A lost network is nothing to report. */
export const operationFailed =
  (operation = "") =>
  (error: RequestFailed) =>
    error.isNetworkLost
      ? getMessageNetwokErrorCommon(error)
      : `${operation} msg = ${error.reason}, url = ${error.url}, line = ${error.reference ?? ""}`.trimStart();

/** The options of a request that is called `operation` where its exchange breaks down. */
export const asOperation = (operation = "", texts: AnswerTexts = {}) => ({
  texts: { ...texts, failure: operationFailed(operation) },
});

/** A lost session, a missing right or a rate limit: another request would be refused as well. */
export const isDenied = ({ responseCode }: Envelope) => [401, 403, 429].includes(Number(responseCode));

export const timedOut = "Your session has timed out OR Something went wrong please login again";
