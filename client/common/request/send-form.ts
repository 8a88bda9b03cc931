import type { Envelope } from "../../../contract/endpoint";
import { randomKey } from "../typed/random-key";

interface Form {
  /** The record as the form got it. */
  loaded: object;
  overwrites?: boolean;
}

/** The saves of a record until one is answered as stored. */
interface Tries {
  /** They share an idempotency key, so the service does one of them at most. */
  key: string;
  sent: object[];
  /** What is stored since an earlier save, although the form has loaded something else. */
  stored: object;
}
/** By endpoint, and there by record. */
const unanswered = new Map<string, Map<string, Tries>>();

/** Two records may hold the same: the ids beside them tell which one it is. */
function recordOf({ loaded, ...form }: Form) {
  const ids = Object.entries(form).filter(([field]) => field.endsWith("Id"));
  return JSON.stringify({ ...Object.fromEntries(ids), ...loaded });
}

/** The fields of a save that the form has loaded. */
const partOf = (sent: object, loaded: object) =>
  Object.fromEntries(Object.entries(sent).filter(([field]) => field in loaded));

/** Leaves out the files that an earlier save has stored: sent again, they would replace a colleague's. */
function withoutStoredFiles<F extends object>(form: F, earlier: object): F {
  const stored = new Map<unknown, string>();
  JSON.stringify(earlier, (_, value) => {
    const { id, titleFile } = Object(value);
    if (titleFile) stored.set(id, titleFile);
    return value;
  });
  if (stored.size === 0) return form;
  const leaveOut = (_: string, value: unknown) => {
    const { id, titleFile } = Object(value);
    const isStored = titleFile && titleFile === stored.get(id);
    return isStored ? { ...Object(value), imageFileName: "", titleFile: "" } : value;
  };
  return JSON.parse(JSON.stringify(form, leaveOut));
}

interface Exchange<A> {
  send(form: object, idempotencyKey: string): Promise<A>;
  isStored(answer: A): boolean;
}

/**
 * Saves a changed record. After a lost answer the next save takes its place, whatever was changed since. Where the earlier
 * one had arrived all the same, its answer says so, and the new one follows as a change of what that has stored.
 */
export async function sendForm<A extends Envelope & { attempt?: number }>(
  endpoint: string,
  form: Form,
  exchange: Exchange<A>,
): Promise<A> {
  const { loaded, overwrites, ...entered } = form;
  const record = recordOf(form);
  const tries = unanswered.get(endpoint) ?? new Map<string, Tries>();
  unanswered.set(endpoint, tries);
  const { key, sent, stored } = tries.get(record) ?? { key: randomKey(), sent: [], stored: loaded };
  tries.set(record, { key, sent: [...sent, entered], stored });
  const answer = await exchange.send({ ...form, loaded: stored, attempt: sent.length }, key);
  const isStored = exchange.isStored(answer);
  const earlier = sent[answer.attempt ?? sent.length];
  if (!earlier || (isStored && JSON.stringify(earlier) === JSON.stringify(entered))) {
    // The list loads again and shows what any of them has stored: a record that is set back may be changed anew.
    if (isStored) unanswered.delete(endpoint);
    return answer;
  }
  const next = {
    stored: isStored ? withoutStoredFiles(partOf(earlier, loaded), earlier) : stored,
    form: isStored ? withoutStoredFiles(form, earlier) : form,
  };
  tries.set(record, { key: randomKey(), sent: [], stored: next.stored });
  return sendForm(endpoint, next.form, exchange);
}
