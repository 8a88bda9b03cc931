/*
 * Holds the texts written in the service's source against the shipped label sets, so that a
 * message and its label cannot drift apart unnoticed. All sources are read once into one string;
 * each test collects keys from it by pattern and looks them up in what `shippedLabels` gives.
 */
import { readdirSync, readFileSync } from "node:fs";
import { join } from "node:path";
import { expect, test } from "vitest";
import { hiddenRow } from "../files/import-remarks";
import { signInRefusals } from "../identity/refusals";
import { rowFaults } from "../lookup-lists/import";
import { rowRemarks } from "../people/import/remarks";
import { shippedLabels } from "./languages";

const service = join(import.meta.dirname, "..");
const source = readdirSync(service, { recursive: true, encoding: "utf8" })
  .filter((file) => file.endsWith(".ts"))
  .map((file) => readFileSync(join(service, file), "utf8"))
  .join("\n")
  // Long texts are written in parts.
  .replace(/" \+\s+"/g, "");

test("each refusal names the label that says the same", () => {
  // A message is found where its literal stands right before an object that begins with
  // `messageKey`.
  const said = [...source.matchAll(/"([^"]+)",\s*\{\s*messageKey: "(\w+)"/g)];
  const labels = shippedLabels("en_us") ?? {};
  // Without a match the comparison below would hold for two empty lists.
  expect(said.length).toBeGreaterThan(0);
  expect(said.map(([, , key = ""]) => labels[key])).toEqual(said.map(([, message]) => message));
  for (const [, key, message] of Object.values(signInRefusals)) expect(labels[key]).toBe(message);
  expect(labels).toMatchObject({ ...rowRemarks, ...rowFaults, [hiddenRow.messageKey]: hiddenRow.message });
});

test("the pages of the identity server find their texts", () => {
  const keys = [...source.matchAll(/data-label="(\w+)"/g)].map(([, key = ""]) => key);
  const labels = shippedLabels("jp") ?? {};
  expect(keys.length).toBeGreaterThan(0);
  expect(keys.filter((key) => !labels[key])).toEqual([]);
});
