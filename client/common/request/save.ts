import { saveConflict } from "../../../contract/save-conflict";
import type { Answer, Name, Request, Root } from "../../../contract/subjects";
import { whileBusy } from "../screen/busy";
import type { Question } from "../screen/dialogs";
import { confirm } from "../screen/dialogs";
import { createSignal } from "../signal";
import { text } from "../texts/labels";
import { isDenied } from "./answer-texts";
import { accepted, callRestWebService } from "./index";
import { type Options, tellOutcome } from "./outcome";
import { sendForm } from "./send-form";

interface SaveOptions<A> extends Options<A> {
  /** A question that must be answered with Yes first. */
  ask?: string | Question;
  /** False leaves the lists of the page as they are. */
  reload?: boolean;
}

/** Tells `useService` that what it shows may have changed. */
export const saved = createSignal();

/** The same after a refusal, where what a colleague has changed may be the reason, and after a lost answer. */
export const refused = createSignal();

/**
 * Changes something: asks, locks the page, sends once, tells a refusal and reloads what `useService` shows.
 * Gives the answer of a success; otherwise nothing, and the person has been told why.
 */
export async function save<R extends Root, N extends Name<R>>(
  root: R,
  name: N,
  body: Request<R, N>,
  { ask, reload = true, ...options }: SaveOptions<Answer<R, N>> = {},
): Promise<Required<Answer<R, N>> | undefined> {
  const { anonymous, isSuccess = accepted } = options;
  const call = (sent: typeof body, once: boolean | string) =>
    callRestWebService(root, name, sent, { once, anonymous });
  const send = async (form = Object(body)): Promise<Answer<R, N>> => {
    const answer = await whileBusy(() =>
      form.loaded
        ? sendForm(`${root}/${name}`, form, {
            send: (sent, key) => call(sent as typeof body, key),
            // An address waits for its code before it is stored.
            isStored: (sent) => isSuccess(sent) && !Object(sent).awaitsCode,
          })
        : call(form, true),
    );
    if (Number(answer.responseCode) !== saveConflict) return answer;
    const hint = text("save_overwrite", "Replace it with what you have entered?");
    const overwrites = await confirm({ message: answer.responseMessage, hint });
    return overwrites ? send({ ...form, overwrites }) : answer;
  };

  if (ask && !(await confirm(ask))) return undefined;
  const onSettled = (answer?: Answer<R, N>) => {
    options.onSettled?.(answer);
    if (!answer || !reload) return;
    if (isSuccess(answer)) saved.emit();
    else if (!isDenied(answer)) refused.emit();
  };
  // The service may have stored it all the same.
  const afterFailure = () => reload && refused.emit();
  return tellOutcome(send(), { ...options, onSettled }, afterFailure);
}
