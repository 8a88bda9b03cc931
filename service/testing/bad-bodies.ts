import { OptionalKind, type TSchema } from "@sinclair/typebox";
import { seededRandom } from "../core/seeded-random";
import { ALL } from "../requests/scope";

const random = seededRandom(11);
/** Random, because the database compresses an index entry before it finds it too long. */
const cjk = Array.from({ length: 5000 }, () => String.fromCharCode(random.int(0x4e00, 0x9fa0))).join("");

/** Each gives a text and a number that most schemas let through, so that they reach the handler. */
const badValues: Record<string, (schema: TSchema) => [text: string, number: unknown]> = {
  empty: () => ["", 0],
  negative: ({ minimum = -1e308 }) => ["-7", minimum],
  huge: ({ maximum = 1e308 }) => ["1e308", maximum],
  "beyond an integer": () => ["999999999999", 999_999],
  long: ({ maxLength = 5000 }) => [cjk.slice(0, maxLength), "Infinity"],
  unstorable: () => ["a\0\ud800", -1],
  encoded: () => ["%00%ED%A0", " 1"],
  syntax: () => ["'\"\\%_({[*,|~", -2],
  "no date": () => ["02/31/0000", 13],
  inherited: () => ["constructor", 2],
};

type Fill = (schema: TSchema, path: string) => unknown;

/** Builds a value of a schema, with `fill` for its texts and numbers, and one choice of each union. */
function build(schema: TSchema, fill: Fill, path = "", choice = 0): unknown {
  const inner = (one: TSchema, at = path) => build(one, fill, at, choice);
  if ("const" in schema) return schema.const;
  if (schema.anyOf) {
    const choices = schema.anyOf.filter((one: TSchema) => one.type !== "null");
    return inner(choices[choice % choices.length]);
  }
  if (schema.allOf) return Object.assign({}, ...schema.allOf.map((one: TSchema) => inner(one)));
  if (schema.type === "boolean") return true;
  if (schema.type === "array") return [schema.items].flat().map((item) => inner(item, `${path}[]`));
  if (schema.type !== "object") return fill(schema, path);
  const [entry] = Object.values<TSchema>(schema.patternProperties ?? {});
  if (entry)
    return { [String(fill({ ...entry, type: "string" }, `${path} key`))]: inner(entry, `${path}.*`) };
  const fields = Object.entries<TSchema>(schema.properties ?? {});
  return Object.fromEntries(fields.map(([name, field]) => [name, inner(field, `${path}.${name}`)]));
}

const isNumber = ({ type }: TSchema) => type === "integer" || type === "number";
const nameOf = (path: string) => path.split(".").at(-1) ?? "";

const plain =
  (known: Record<string, unknown>, otherwise = 1): Fill =>
  (field, path) =>
    known[nameOf(path)] ??
    (otherwise === ALL && OptionalKind in field
      ? undefined
      : isNumber(field)
        ? Math.max(field.minimum ?? otherwise, otherwise)
        : String(otherwise).slice(0, field.maxLength ?? Infinity));

/**
 * A body that the request's schema lets through. `choice` picks among the values that a field may have, and `otherwise`
 * is in all fields that are not known; of `ALL`, only in those that are needed.
 */
export const plainBody = (
  schema: TSchema,
  known: Record<string, unknown>,
  choice: number,
  otherwise?: number,
) => build(schema, plain(known, otherwise), "", choice) as Record<string, unknown>;

/**
 * Bad bodies for a request's schema, each with a description. `known` holds values by field name that get a body past
 * the first checks. Each bad value goes into all other fields at once, and two into each field alone; all of them
 * where `exhaustive`.
 */
export function badBodies(schema: TSchema, known: Record<string, unknown>, exhaustive = false) {
  const paths: string[] = [];
  const usual = plain(known);
  const bodies = new Map([
    ["plain values", build(schema, (field, path) => paths.push(path) && usual(field, path))],
  ]);
  const kinds = Object.entries(badValues);
  for (const [k, [kind, values]] of kinds.entries()) {
    const spoil = (isChosen: (path: string) => boolean) =>
      build(schema, (field, path) =>
        isChosen(path) ? values(field)[Number(isNumber(field))] : usual(field, path),
      );
    bodies.set(
      `${kind} everywhere`,
      spoil((path) => !(nameOf(path) in known)),
    );
    for (const [p, chosen] of paths.entries())
      if (exhaustive || (p + k) % (kinds.length / 2) === 0)
        bodies.set(
          `${kind} in ${chosen}`,
          spoil((path) => path === chosen),
        );
  }
  for (const whole of [{}, [], null]) bodies.set(JSON.stringify(whole), whole);
  // Small schemas give the same body many times.
  const unique = new Map([...bodies].map(([what, body]) => [JSON.stringify(body), what]));
  return [...unique].map(([payload, what]) => ({ what, payload }));
}
