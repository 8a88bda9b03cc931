/*
 * Pins down which passwords `strengthOf` calls guessable for a person with a given login name and
 * address: long ones fall too if they are built from these, as `KimIto2011` is.
 */
import { expect, test } from "vitest";
import { strengthOf } from "../../contract/password-strength";

test.each([
  ["12345678", true],
  ["aaaaaaaa", true],
  ["Password123!", true],
  ["Passwort123", true],
  ["Sommer2026", true],
  ["kim.ito1", true],
  ["KimIto2011", true],
  ["norvale2026", true],
  ["Kim.Ito@norvale.example", true],
  ["19.05.2011", true],
  ["sunflower7", false],
  ["Trommel-9", false],
  ["horsestapleriver", false],
])("whether %s can be guessed: %s", (password, isGuessable) => {
  expect(strengthOf(password, ["kim.ito", "kim.ito@norvale.example"]).isGuessable).toBe(isGuessable);
});
