import type { Envelope } from "../../../contract/endpoint";
import type { Answer, Name, Request, Root } from "../../../contract/subjects";
import { track } from "../../common/analytics";
import type { EventKey } from "../../common/analytics/events";
import { accepted, callRestWebService, RequestFailed } from "../../common/request";
import { type AnswerTexts, failureText, refusalText } from "../../common/request/answer-texts";

/** The analytics events whose keys begin alike and end in "APISuccess" and "APIFailed". */
type Events = EventKey extends infer Key ? (Key extends `${infer Start}APIFailed` ? Start : never) : never;

/** For `onSettled`: any answer counts as a success, also a refusal. */
export const tracked = (events: Events) => (answer?: Envelope) =>
  track(`${events}API${answer ? "Success" : "Failed"}` as EventKey);

/** A refusal or a failed exchange, in words for the person. */
export class NotAnswered extends Error {
  constructor(
    message: string,
    readonly code?: number,
  ) {
    super(message);
  }
}

/** For requests that follow one another: gives the answer of a success, and throws `NotAnswered` otherwise. */
export async function request<R extends Root, N extends Name<R>>(
  root: R,
  name: N,
  body: Request<R, N>,
  { events, ...texts }: AnswerTexts & { events?: Events } = {},
) {
  const answer = await callRestWebService(root, name, body).catch((error) => {
    if (!(error instanceof RequestFailed)) throw error;
    if (events) tracked(events)();
    throw new NotAnswered(failureText(error, texts));
  });
  if (events) tracked(events)(answer);
  if (!accepted(answer)) throw new NotAnswered(refusalText(answer, texts), Number(answer.responseCode));
  return answer as Required<Answer<R, N>>;
}
