import { ZxcvbnFactory } from "@zxcvbn-ts/core";
import { adjacencyGraphs, dictionary } from "@zxcvbn-ts/language-common";

const estimator = new ZxcvbnFactory({ dictionary, graphs: adjacencyGraphs, maxLength: 64 });

/**
 * Its word lists are large: import this file where it is needed, not beforehand. `names` are the person's login name and
 * address. The level is from 0 to 4, and the percentage is full at a trillion guesses.
 */
export function strengthOf(password: string, names: string[]) {
  const ownWords = names.flatMap((name) => [name, name.replace(/@.*/, "")]);
  const { score, guessesLog10 } = estimator.check(password, ownWords);
  return {
    level: score,
    percent: Math.min(100, Math.round((guessesLog10 / 12) * 100)),
    // The locks of the sign-in let about 100,000 guesses at one name pass in three weeks.
    isGuessable: guessesLog10 < 5,
  };
}
