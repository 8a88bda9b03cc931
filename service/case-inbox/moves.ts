import { and, ne } from "drizzle-orm";
import {
  forgetOldNews,
  hasUnread,
  higherLevel,
  lockForResponder,
  markClosing,
  newEntry,
  reopened,
  takenBack,
} from "../concerns/shared";
import { type Db, isOneOf } from "../core/database";
import { Refusal } from "../core/refusal";
import type { Caller } from "../requests/caller";
import { changeOnce } from "../requests/idempotency";
import { type Concern, type ConcernStatus, concern as concerns } from "../tables/concerns";
import { tellReporters } from "./acts";
import { type Act, assertStatus, beingWorkedOn, decide, move, type Shown, type Staying } from "./deciding";
import * as queries from "./queries";

/** Whoever a report is about must not make it vanish: an escalated one is answered, or judged by those who were asked. */
async function assertMayJunk(tx: Db, caller: Caller, concern: Concern) {
  if (!concern.escalatedAt || concern.status === "Junk") return;
  const asked = await higherLevel(tx, concern);
  const isAsked = asked.some(({ id }) => id === caller.userId);
  if (isAsked && !(await queries.hasJunkedBefore(tx, concern.id, caller.userId))) return;
  throw new Refusal(
    409,
    "The person who reported this asked for a higher level, so you cannot mark it as Junk. Please answer it.",
    { messageKey: "refusal_escalatedJunk" },
  );
}

interface Move {
  from: ConcernStatus[];
  /** Throws the refusal of a concern that has to stay. */
  judge?(tx: Db, concern: Concern): Promise<void>;
  /** For a concern that is not open: what its responder has not read must not go unseen. */
  needsReading?: boolean;
  carryOut(tx: Db, concerns: Concern[]): Promise<void>;
}

/** From a list, each concern is judged by itself, and those that can move do. */
const moveEach = (act: Act, ids: number[], { from, judge, needsReading, carryOut }: Move) =>
  changeOnce(act, async (tx): Promise<{ stays: Staying }> => {
    const found = await lockForResponder(tx, act.caller, ids);
    const unread = needsReading ? await unreadOf(tx, act.caller, ids) : [];
    const moving: Concern[] = [];
    const staying: [number, Refusal][] = [];
    for (const concern of found)
      try {
        assertStatus([concern], from);
        await judge?.(tx, concern);
        if (unread.includes(concern.id)) throw newEntry();
        moving.push(concern);
      } catch (error) {
        if (!(error instanceof Refusal)) throw error;
        staying.push([concern.id, error]);
      }
    const stays = staying.map(([voxtrelId, { message, more }]) => ({
      voxtrelId,
      messageKey: more.messageKey ?? "",
      reason: message,
    }));
    const [first] = staying;
    if (first && moving.length === 0)
      throw new Refusal(first[1].code, first[1].message, { ...first[1].more, stays });
    await carryOut(tx, moving);
    return { stays };
  });

async function unreadOf(tx: Db, { userId }: Caller, ids: number[]) {
  const unread = await tx
    .select({ id: concerns.id })
    .from(concerns)
    .where(and(isOneOf(concerns.id, ids), ne(concerns.status, "Junk"), hasUnread(userId)));
  return unread.map(({ id }) => id);
}

/** From an open case, whose page says which version it shows, or from a list. */
function moveAll(act: Act, ids: number[], shown: Shown, moves: Move) {
  if (!shown) return moveEach(act, ids, moves);
  const { from, judge, carryOut } = moves;
  return decide(
    act,
    () => ({ ids, shown, from }),
    async (tx, found) => {
      for (const concern of found) await judge?.(tx, concern);
      await carryOut(tx, found);
    },
  );
}

export const junk = (act: Act, ids: number[], comment: string, shown: Shown) =>
  moveAll(act, ids, shown, {
    from: [...beingWorkedOn, "Junk"],
    needsReading: true,
    judge: (tx, concern) => assertMayJunk(tx, act.caller, concern),
    async carryOut(tx, found) {
      const moved = await move(tx, act.caller, found, { to: "Junk", reason: "junk", comment });
      await tellReporters(
        tx,
        found.filter(({ id }) => moved.includes(id)),
      );
    },
  });

/**
 * Whether the reporter has read that a concern is settled, or will: the response that has closed it stays. Junk may also have been
 * read in the list, so only a push that still waits shows that it was not. It goes with what it was about.
 */
async function isKnownAsSettled(tx: Db, concern: Concern) {
  const isWaiting = await queries.withdrawStatusPush(tx, concern);
  return concern.status === "Closed" || concern.readByReporter || !isWaiting;
}

export const takeBack = (act: Act, ids: number[], to: "New" | "Pending", shown: Shown) =>
  moveAll(act, ids, shown, {
    from: [to === "Pending" ? "Closed" : "Junk", to],
    async carryOut(tx, found) {
      const known: Concern[] = [];
      const unknown: Concern[] = [];
      for (const concern of found.filter(({ status }) => status !== to))
        ((await isKnownAsSettled(tx, concern)) ? known : unknown).push(concern);
      await move(tx, act.caller, known, { to, reason: reopened });
      await move(tx, act.caller, unknown, { to, reason: takenBack });
      await tellReporters(tx, known);
      const taken = found.map(({ id }) => id);
      if (to === "Pending") await markClosing(tx, taken);
      await forgetOldNews(tx, taken);
    },
  });
