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

const lines = new Map<number, { run: ReturnType<typeof limiter>; requests: number }>();
const maxAtOnce = 4;

/** Works on a few requests of an account at once, and on the others in line: it cannot take all of the database. */
export async function inLine<T>(accountId: number, work: () => Promise<T>): Promise<T> {
  const line = lines.get(accountId) ?? { run: limiter(maxAtOnce), requests: 0 };
  lines.set(accountId, line);
  line.requests++;
  try {
    return await line.run(work);
  } finally {
    if (--line.requests === 0) lines.delete(accountId);
  }
}

const turns = new Map<number, Promise<unknown>>();

/** One person's files are worked on one after the other, so that a slow one holds up nobody else's. */
export async function inTurn<T>({ userId }: { userId: number }, work: () => Promise<T>): Promise<T> {
  const turn = (turns.get(userId) ?? Promise.resolve()).then(work, work);
  turns.set(userId, turn);
  try {
    return await turn;
  } finally {
    if (turns.get(userId) === turn) turns.delete(userId);
  }
}
