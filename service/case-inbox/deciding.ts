import { lockForResponder, newEntry, setStatus } from "../concerns/shared";
import type { Db } from "../core/database";
import { Refusal } from "../core/refusal";
import type { Caller } from "../requests/caller";
import type { Call } from "../requests/endpoints";
import { changeOnce } from "../requests/idempotency";
import type { Concern, ConcernStatus } from "../tables/concerns";

/** What an action on a concern needs of its request. */
export type Act = Pick<Call<unknown>, "db" | "caller" | "request" | "reply">;

/** Concerns that stay where they are, and why. */
export type Staying = { voxtrelId: number; messageKey: string; reason: string }[];

export const beingWorkedOn: ConcernStatus[] = ["New", "Pending"];

/** A colleague may have changed the status since the page was loaded. */
export function assertStatus(concerns: Concern[], allowed: ConcernStatus[]) {
  if (concerns.some(({ status }) => !allowed.includes(status)))
    throw new Refusal(409, "Somebody else has moved this report in the meantime.", {
      messageKey: "refusal_moved",
    });
}

/** The version that a page showed of each concern, in the order of their ids. Not all pages say. */
export type Shown = number[] | undefined;

interface Decision {
  ids: number[];
  shown: Shown;
  /** The statuses in which it can be taken. */
  from: ConcernStatus[];
}

/**
 * Everything that responders do to concerns. They are locked, and no decision is taken twice or over something that its
 * page did not show.
 */
export const decide = (
  act: Act,
  decisionOf: (tx: Db) => Promise<Decision> | Decision,
  carryOut: (tx: Db, concerns: Concern[]) => Promise<void>,
) =>
  changeOnce(act, async (tx): Promise<{ stays: Staying }> => {
    const { ids, shown, from } = await decisionOf(tx);
    const concerns = await lockForResponder(tx, act.caller, ids);
    assertStatus(concerns, from);
    if (shown && concerns.some(({ id, version }) => version > (shown[ids.indexOf(id)] ?? 0)))
      throw newEntry();
    await carryOut(tx, concerns);
    return { stays: [] };
  });

interface Move {
  to: ConcernStatus;
  reason: string;
  comment?: string;
}

/** The one place where responders change the status. Concerns already there stay as they are. */
export async function move(tx: Db, caller: Caller, concerns: Concern[], { to, reason, comment = "" }: Move) {
  const moves = concerns
    .filter(({ status }) => status !== to)
    .map(({ id, status }) => ({ concernId: id, from: status, to, reason, comment, byId: caller.userId }));
  if (moves.length > 0) await setStatus(tx, moves, to);
  return moves.map(({ concernId }) => concernId);
}
