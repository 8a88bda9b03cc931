const longestWait = 50;

let underWay = 0;
let waiting: (() => void)[] = [];
let timer: ReturnType<typeof setTimeout> | undefined;

function release() {
  clearTimeout(timer);
  for (const resume of waiting) resume();
  waiting = [];
}

/**
 * Holds an answer back while others are under way, for a moment at most. A screen with eight lists is then drawn
 * once for all of them, not eight times.
 */
export function together<T>(exchange: Promise<T>): Promise<T> {
  underWay++;
  return exchange.finally(
    () =>
      new Promise<void>((resume) => {
        waiting.push(resume);
        if (--underWay === 0) release();
        else if (waiting.length === 1) timer = setTimeout(release, longestWait);
      }),
  );
}
