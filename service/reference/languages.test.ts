import { readdirSync, readFileSync } from "node:fs";
import { join } from "node:path";
import { expect, test } from "vitest";
import { shippedLabels } from "./languages";

test("each refusal names the label that says the same", () => {
  const service = join(import.meta.dirname, "..");
  const sources = readdirSync(service, { recursive: true, encoding: "utf8" }).filter((f) =>
    f.endsWith(".ts"),
  );
  const said = sources.flatMap((file) => [
    ...readFileSync(join(service, file), "utf8").matchAll(/"([^"]+)",\s*\{\s*messageKey: "(\w+)"/g),
  ]);
  expect(said.length).toBeGreaterThan(0);
  const labels = shippedLabels("en_us") ?? {};
  expect(said.map(([, , key = ""]) => labels[key])).toEqual(said.map(([, message]) => message));
});
