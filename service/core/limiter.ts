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
  clientId: number;
  /** Whether the operator has released the organisation: any other may be a stranger's, with many accounts. */
  isReleased: boolean;
}

const turns = new Map<string, Promise<unknown>>();

async function inOrder<T>(queue: string, work: () => Promise<T>): Promise<T> {
  const turn = (turns.get(queue) ?? Promise.resolve()).then(work, work);
  turns.set(queue, turn);
  try {
    return await turn;
  } finally {
    if (turns.get(queue) === turn) turns.delete(queue);
  }
}

const oneOfStrangers = limiter(1);

/**
 * One person's files are worked on one after the other, and so are those of all organisations that are not released, each
 * organisation in its turn. Crafted ones would otherwise hold up everybody's.
 */
export const inTurn = <T>({ userId, clientId, isReleased }: FileSender, work: () => Promise<T>) =>
  inOrder(`person ${userId}`, () =>
    isReleased ? work() : inOrder(`organisation ${clientId}`, () => oneOfStrangers(work)),
  );
