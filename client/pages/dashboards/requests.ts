/*
 * Sends one request and throws `Refused` for a failed call as well as for an answer that was not
 * accepted, so a caller handles one kind of refusal.
 */
import type { Answer, Name, Request, Root } from "../../../contract/subjects";
import type { RequestEvents } from "../../common/analytics";
import { tracked } from "../../common/analytics";
import { accepted, callRestWebService, Refused, RequestFailed } from "../../common/request";
import { type AnswerTexts, failureText, refusalText } from "../../common/request/answer-texts";

/** For requests that follow one another: gives the answer of a success. `Refused` then says why there is none. */
export async function request<R extends Root, N extends Name<R>>(
  root: R,
  name: N,
  body: Request<R, N>,
  { events, ...texts }: AnswerTexts & { events?: RequestEvents } = {},
) {
  const sent = callRestWebService(root, name, body);
  // Only a `RequestFailed` is converted, with code 0 because no answer supplied one. Other errors
  // pass through unchanged.
  const answer = await (events ? tracked(events, sent) : sent).catch((error) => {
    if (!(error instanceof RequestFailed)) throw error;
    throw new Refused({ responseCode: 0, responseMessage: failureText(error, texts) });
  });
  // The other fields of the answer are kept, and just the message is replaced.
  if (!accepted(answer)) throw new Refused({ ...answer, responseMessage: refusalText(answer, texts) });
  return answer as Required<Answer<R, N>>;
}
