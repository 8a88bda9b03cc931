import type { Answer, Name, Request, Root } from "../../../contract/subjects";
import type { RequestEvents } from "../../common/analytics";
import { tracked } from "../../common/analytics";
import { onShowMsgDialog } from "../../common/dialogs";
import { accepted, callRestWebService, RequestFailed } from "../../common/request";
import { type AnswerTexts, failureText, refusalText } from "../../common/request/answer-texts";

/** A refusal or a failed exchange, in words for the person. */
export class NotAnswered extends Error {
  constructor(
    message: string,
    readonly code?: number,
  ) {
    super(message);
  }
}

/** For `catch`: shows a `NotAnswered` in the message dialog. */
export function showNotAnswered(error: unknown): undefined {
  if (!(error instanceof NotAnswered)) throw error;
  void onShowMsgDialog(error.message, error.code);
}

/** For requests that follow one another: gives the answer of a success, and throws `NotAnswered` otherwise. */
export async function request<R extends Root, N extends Name<R>>(
  root: R,
  name: N,
  body: Request<R, N>,
  { events, ...texts }: AnswerTexts & { events?: RequestEvents } = {},
) {
  const sent = callRestWebService(root, name, body);
  const answer = await (events ? tracked(events, sent) : sent).catch((error) => {
    if (!(error instanceof RequestFailed)) throw error;

    throw new NotAnswered(failureText(error, texts));
  });

  if (!accepted(answer)) throw new NotAnswered(refusalText(answer, texts), Number(answer.responseCode));
  return answer as Required<Answer<R, N>>;
}
