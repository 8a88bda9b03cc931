/*
 * Pins how text becomes markup: entities are escaped again, "\r\n" gives a single break, and null
 * gives nothing.
 */
import { expect, test } from "vitest";
import { sanitizeHTML } from "./escape";

test.each([
  ["a<b & c>d", "a&lt;b &amp; c&gt;d"],
  ['&amp; "it\'s"', '&amp;amp; "it\'s"'],
  ["one\r\ntwo\nthree\rfour\n\n", "one<br>two<br>three<br>four<br><br>"],
  ["10\u00a0%", "10&nbsp;%"],
  [100, "100"],
  [null, ""],
])("%j is written as %j", (text, markup) => expect(sanitizeHTML(text)).toBe(markup));
