import { saveConflict } from "../../../contract/save-conflict";
import type { Answer, Name, Request, Root } from "../../../contract/subjects";
import { checkConnectionCommon } from "../phone/network";
import { whileBusy } from "../screen/busy";
import type { Question } from "../screen/dialogs";
import { confirm, onShowMsgDialog } from "../screen/dialogs";
import { createSignal } from "../signal";
import { text } from "../texts/labels";
import { type AnswerTexts, failureText, isDenied, refusalText, textOfCode } from "./answer-texts";
import { callRestWebService, RequestFailed } from "./index";
import { sendForm } from "./send-form";

interface Options<A> {
  /** A question that must be answered with Yes first. */
  ask?: string | Question;
  /** The text of 100, if there is one, is shown after a success. */
  texts?: AnswerTexts;
  /** For the endpoints whose success is not, or not only, the code 100. */
  isSuccess?(answer: A): boolean;
  /** Shows a text in the screen's own way instead of the message dialog. */
  notify?(message: string, answer?: A): unknown;
  /** False leaves the lists of the page as they are. */
  reload?: boolean;
  /** Changes nothing, and leaves the page unlocked: the person goes on typing. */
  isCheck?: boolean;
  anonymous?: boolean;
  /** Runs after every exchange, without an answer where it broke down. */
  onSettled?(answer?: A): void;
}

/** Tells `useService` that what it shows may have changed. */
export const saved = createSignal();

/** The same after a refusal, where what a colleague has changed may be the reason, and after a lost answer. */
export const refused = createSignal();

/**
 * Asks, locks the page, sends once, tells a refusal and reloads what `useService` shows.
 * Gives the answer of a success; otherwise nothing, and the person has been told why.
 */
export async function save<R extends Root, N extends Name<R>>(
  root: R,
  name: N,
  body: Request<R, N>,
  options: Options<Answer<R, N>> = {},
): Promise<Required<Answer<R, N>> | undefined> {
  const { texts, anonymous, isSuccess = (answer) => Number(answer.responseCode) === 100 } = options;
  const notify = options.notify ?? ((message: string) => onShowMsgDialog(message));

  if (options.ask && !(await confirm(options.ask))) return undefined;
  let answer: Answer<R, N>;
  try {
    const call = (sent: typeof body, once: boolean | string) =>
      callRestWebService(root, name, sent, { once, anonymous });
    const form = Object(body);
    const send = () =>
      form.loaded
        ? sendForm(`${root}/${name}`, form, {
            send: (sent, key) => call(sent as typeof body, key),
            // An address waits for its code before it is stored.
            isStored: (sent) => isSuccess(sent) && !Object(sent).awaitsCode,
          })
        : call(body, !options.isCheck);
    answer = await (options.isCheck ? send() : whileBusy(send));
  } catch (error) {
    if (!(error instanceof RequestFailed)) throw error;
    options.onSettled?.();
    // The request routine has already reported a lost network or session.
    if (!checkConnectionCommon()) return undefined;
    const told = Promise.resolve(notify(failureText(error, texts)));
    // The service may have stored it all the same.
    if (options.reload !== false && !options.isCheck) void told.then(refused.emit);
    return undefined;
  }
  const isConflict = Number(answer.responseCode) === saveConflict;
  if (isConflict) {
    const hint = text("save_overwrite", "Replace it with what you have entered?");
    if (await confirm({ message: answer.responseMessage, hint }))
      return save(root, name, { ...Object(body), overwrites: true }, { ...options, ask: undefined });
  }
  options.onSettled?.(answer);
  if (!isSuccess(answer)) {
    if (options.reload !== false && !options.isCheck && !isDenied(answer)) refused.emit();
    const isTold = isConflict || (Number(answer.responseCode) === 401 && !anonymous);
    if (!isTold) void notify(refusalText(answer, texts), answer);
    return undefined;
  }
  if (options.reload !== false) saved.emit();
  const success = textOfCode(answer, texts);
  if (success) void notify(success, answer);
  return answer as Required<Answer<R, N>>;
}
