import { AsyncLocalStorage } from "node:async_hooks";
import { setImmediate } from "node:timers/promises";

/** Limits how many tasks run at once; the others queue. */
export function limiter(max: number) {
  const waiting: (() => void)[] = [];
  let running = 0;
  return async <T>(work: () => Promise<T>): Promise<T> => {
    if (running < max) running++;
    else await new Promise<void>((go) => waiting.push(go));
    try {
      return await work();
    } finally {
      const next = waiting.shift();
      if (next) next();
      else running--;
    }
  };
}

/** As `limiter`, for each account by itself. */
function limiterByAccount(max: number) {
  const lines = new Map<number, { run: ReturnType<typeof limiter>; tasks: number }>();
  return async <T>(accountId: number, work: () => Promise<T>): Promise<T> => {
    const line = lines.get(accountId) ?? { run: limiter(max), tasks: 0 };
    lines.set(accountId, line);
    line.tasks++;
    try {
      return await line.run(work);
    } finally {
      if (--line.tasks === 0) lines.delete(accountId);
    }
  };
}

const fileOf = limiterByAccount(1);
/** One person's files are worked on one after the other, so that a slow one holds up nobody else's. */
export const oneFileAtATime = <T>({ userId }: { userId: number }, work: () => Promise<T>) =>
  fileOf(userId, work);

const asking = new AsyncLocalStorage<number>();
const requestOf = limiterByAccount(4);
/** Works on a few requests of an account at once, and on the others in line: it cannot take all of the database. */
export const fewRequestsAtATime = <T>(accountId: number, work: () => Promise<T>) =>
  requestOf(accountId, () => asking.run(accountId, work));

const queryOf = limiterByAccount(1);
const longQuery = 20;

/**
 * For a database within this process, which answers one query after the other: others wait behind one of each account, not
 * behind all of them. While it works, no request arrives, so the next query starts once those are in that came meanwhile.
 */
export function oneQueryAtATime<T>(query: () => Promise<T>): Promise<T> {
  const accountId = asking.getStore();
  if (accountId === undefined) return query();
  return queryOf(accountId, async () => {
    const start = performance.now();
    try {
      return await query();
    } finally {
      // Sockets are read between the two.
      if (performance.now() - start > longQuery) for (let i = 0; i < 2; i++) await setImmediate();
    }
  });
}
