import { ZxcvbnFactory } from "@zxcvbn-ts/core";
import { adjacencyGraphs, dictionary } from "@zxcvbn-ts/language-common";

const estimator = new ZxcvbnFactory({ dictionary, graphs: adjacencyGraphs, maxLength: 64 });

/** A level from 0 to 4, and a percentage that is full at a trillion guesses. */
export function strengthOf(password: string, loginName: string) {
  const { score, guessesLog10 } = estimator.check(password, [loginName]);
  return { level: score, percent: Math.min(100, Math.round((guessesLog10 / 12) * 100)) };
}
