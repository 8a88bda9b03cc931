/** Repeatable pseudo-random numbers for demo data. */
export function seededRandom(seed: number) {
  // As an unsigned 32-bit number, so -1 and 4294967295 give the same sequence.
  let state = seed >>> 0;
  /** From 0 up to, not including, 1 (mulberry32). */
  const next = () => {
    state = (state + 0x6d2b79f5) >>> 0;
    let mixed = Math.imul(state ^ (state >>> 15), state | 1);
    mixed ^= mixed + Math.imul(mixed ^ (mixed >>> 7), mixed | 61);
    // `>>> 0` removes the sign first, so the largest result is (2 ** 32 - 1) / 2 ** 32, just below
    // 1.
    return ((mixed ^ (mixed >>> 14)) >>> 0) / 2 ** 32;
  };
  /** Both ends included. */
  const int = (min: number, max: number) => min + Math.floor(next() * (max - min + 1));
  // The list must not be empty: `int(0, -1)` gives 0, and the result would be undefined.
  const pick = <T>(items: readonly T[]) => items[int(0, items.length - 1)] as T;
  return { next, int, pick };
}

export type Random = ReturnType<typeof seededRandom>;

export const times = <T>(count: number, make: (i: number) => T) =>
  Array.from({ length: count }, (_, i) => make(i));
