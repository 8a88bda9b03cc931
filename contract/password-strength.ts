import { ZxcvbnFactory } from "@zxcvbn-ts/core";
import { adjacencyGraphs, dictionary } from "@zxcvbn-ts/language-common";

const estimator = new ZxcvbnFactory({ dictionary, graphs: adjacencyGraphs, maxLength: 64 });

/** What people at schools and offices make passwords of, and the word lists rank too low or know in English alone. */
const usualWords = `
  passwort wachtwoord motdepasse contraseña contrasena lösenord losenord adgangskode kodeord passord
  hallo bonjour salut hola hejsan willkommen welkom bienvenue bienvenido välkommen velkommen
  sommer zomer soleil verano sommar autumn herbst herfst automne otoño efterår
  school student schule schüler leerling ecole escuela skola skole qwertz azerty
`
  .trim()
  .split(/\s+/);

/** A name, its parts, and all before an address's "@" without its signs: "kim.ito", "kim", "ito", "kimito". */
function wordsOf(name: string) {
  const parts = (text: string) => text.split(/[^\p{L}\p{N}]+/u);
  const own = name.replace(/@.*/, "");
  return [name, own, parts(own).join(""), ...parts(name)].filter((word) => word.length > 2);
}

/**
 * Its word lists are large: import this file where it is needed, not beforehand. `names` are the person's login name and
 * address. The level is from 0 to 4, and the percentage is full at a trillion guesses.
 */
export function strengthOf(password: string, names: string[]) {
  const { score, guessesLog10 } = estimator.check(password, [...names.flatMap(wordsOf), ...usualWords]);
  return {
    level: score,
    percent: Math.min(100, Math.round((guessesLog10 / 12) * 100)),
    // The locks of the sign-in let about 100,000 guesses at one name pass in three weeks.
    isGuessable: guessesLog10 < 5,
  };
}
