import type { Envelope } from "../../../contract/endpoint";
import { saveConflict } from "../../../contract/save-conflict";
import { checkConnectionCommon } from "../phone/network";
import { onShowMsgDialog } from "../screen/dialogs";
import { type AnswerTexts, failureText, refusalText, textOfCode } from "./answer-texts";
import { accepted, RequestFailed } from "./index";

export interface Options<A> {
  /** The text of 100, if there is one, is shown after a success. */
  texts?: AnswerTexts;
  /** For the endpoints whose success is not, or not only, the code 100. */
  isSuccess?(answer: A): boolean;
  /** Shows a text in the screen's own way instead of the message dialog. */
  notify?(message: string, answer?: A): unknown;
  anonymous?: boolean;
  /** Runs after every exchange, without an answer where it broke down. */
  onSettled?(answer?: A): void;
}

/**
 * Gives the answer of a success; otherwise nothing, and the person has been told why. `afterFailure` runs once they have
 * read that the exchange broke down.
 */
export async function tellOutcome<A extends Envelope>(
  exchange: Promise<A>,
  {
    texts,
    isSuccess = accepted,
    notify = (message) => onShowMsgDialog(message),
    ...options
  }: Options<NoInfer<A>>,
  afterFailure?: () => void,
): Promise<Required<A> | undefined> {
  let answer: A;
  try {
    answer = await exchange;
  } catch (error) {
    if (!(error instanceof RequestFailed)) throw error;
    options.onSettled?.();
    // The request routine has already reported a lost network or session.
    if (checkConnectionCommon()) void Promise.resolve(notify(failureText(error, texts))).then(afterFailure);
    return undefined;
  }
  options.onSettled?.(answer);
  if (!isSuccess(answer)) {
    const code = Number(answer.responseCode);
    // The question about a colleague's change has told it.
    const isTold = code === saveConflict || (code === 401 && !options.anonymous);
    if (!isTold) void notify(refusalText(answer, texts), answer);
    return undefined;
  }
  const success = textOfCode(answer, texts);
  if (success) void notify(success, answer);
  return answer as Required<A>;
}
