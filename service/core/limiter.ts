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

/** Who has sent a file. */
export interface FileSender {
  userId: number;
  /** Whether the operator has released the organisation: any other may be a stranger's, with many accounts. */
  isReleased: boolean;
}

const turns = new Map<number, Promise<unknown>>();
const oneOfStrangers = limiter(1);

/**
 * One person's files are worked on one after the other, and so are those of all organisations that are not released.
 * Crafted ones would otherwise hold up everybody's.
 */
export async function inTurn<T>({ userId, isReleased }: FileSender, work: () => Promise<T>): Promise<T> {
  const start = isReleased ? work : () => oneOfStrangers(work);
  const turn = (turns.get(userId) ?? Promise.resolve()).then(start, start);
  turns.set(userId, turn);
  try {
    return await turn;
  } finally {
    if (turns.get(userId) === turn) turns.delete(userId);
  }
}
