/*
 * Turns a rule's rows into one SQL condition that picks the matching people. ruleCondition groups
 * the rows by their connectors, rowCondition builds the part of one row from the field definitions
 * in ./sources, and typedValue binds what was typed as a parameter of the field's type. The
 * helpers that read a typed value are exported as well, and the checks in ./criteria use them, so
 * a value is read the same way when a rule is checked and when it runs.
 */
import { and, or, type SQL, type SQLWrapper, sql } from "drizzle-orm";
import { parseDay, todayIn } from "../core/days";
import { isSameName } from "../core/text";
import { folded } from "../tables/columns";
import type { Criterion, Operator, rule } from "../tables/rules";
import { type Field, type FieldType, fieldOf, sources, targets } from "./sources";

export type Rule = typeof rule.$inferSelect;
type Definition = Pick<Rule, "clientId" | "source" | "target" | "criteria">;

/**
 * Both sides are SQL fragments, so a typed value reaches the query as a bound parameter and not as
 * query text. isOperator reads the keys, so an entry here also makes its name a known operator.
 */
const comparisons: Record<Operator, (left: SQLWrapper, right: SQLWrapper) => SQL> = {
  ">": (left, right) => sql`${left} > ${right}`,
  ">=": (left, right) => sql`${left} >= ${right}`,
  "<": (left, right) => sql`${left} < ${right}`,
  "<=": (left, right) => sql`${left} <= ${right}`,
  "=": (left, right) => sql`${left} = ${right}`,
  "begins with": (left, right) => sql`starts_with(${left}, ${right})`,
  // strpos and starts_with take "%" and "_" as plain characters, which LIKE would treat as
  // wildcards.
  contains: (left, right) => sql`strpos(${left}, ${right}) > 0`,
  // The right side must be an array, which is why typedValue builds "in" from `lists` and not from
  // `literals`.
  in: (left, right) => sql`${left} = any(${right})`,
  TODAY: (left, right) => sql`${left} = ${right}`,
};

/**
 * Own keys only: a sent "constructor" would pass a plain `in` check through the prototype.
 */
export const isOperator = (sent: string): sent is Operator => Object.hasOwn(comparisons, sent);

/** Stricter than PostgreSQL, which also takes "NaN" and "Infinity". */
export const isNumber = (typed: string) => /^[-+]?(\d{1,15}(\.\d{0,10})?|\.\d{1,10})$/.test(typed);

/** The typed value, or for "in" the values between its semicolons. */
export function valuesOf({ operator, value }: Criterion): string[] {
  const listed = operator === "in" ? value.split(";").map((one) => one.trim()) : [];
  // "OH; PA; IL" gives three values. A list of nothing but separators, such as ";", gives one
  // empty value and not an empty array, so that a check with `every` still has something to
  // refuse.
  return listed.some(Boolean) ? listed.filter(Boolean) : [operator === "in" ? "" : value.trim()];
}

/** A row with a target field and nothing else to compare it with compares the two fields. */
export const comparesFields = ({ targetFieldId, operator, value }: Criterion) =>
  targetFieldId !== undefined && operator !== "TODAY" && !value.trim();

const literals: Record<FieldType, (typed: string) => SQL> = {
  // An integer column is compared much quicker with an integer.
  number: (typed) => (/^-?\d+$/.test(typed) ? sql`${typed}::bigint` : sql`${typed}::numeric`),
  date: (typed) => sql`${parseDay(typed)}::date`,
  text: (typed) => folded(sql`${typed}::text`),
};

// A list is bound as one parameter, because a query takes at most 65,535.
const split = (values: unknown[]) => sql`string_to_array(${values.join(";")}::text, ';')`;
/**
 * Joining with ";" can be undone, because valuesOf has already split the typed values at that
 * character.
 */
const lists: Record<FieldType, (values: string[]) => SQL> = {
  number: (values) => sql`${split(values)}::numeric[]`,
  date: (values) => sql`${split(values.map(parseDay))}::date[]`,
  text: (values) => sql`string_to_array(${literals.text(values.join(";"))}, ';')`,
};

/**
 * A field's `words` map what is stored to what people read. With { A: "Active" }, a typed "Active"
 * is compared as "A"; a text that fits no word is kept as typed.
 */
function typedValue(row: Criterion, { type, words = {} }: Field, timeZone: string): SQL {
  if (row.operator === "TODAY") return literals[type](todayIn(timeZone));
  const stored = valuesOf(row).map(
    (typed) => Object.keys(words).find((key) => isSameName(words[key] ?? "", typed)) ?? typed,
  );
  // Outside "in" there is exactly one value, so join() merely unwraps it.
  return row.operator === "in" ? lists[type](stored) : literals[type](stored.join());
}

/** An empty text becomes null, so that it matches nothing. */
function comparableText(value: SQLWrapper, stored?: SQLWrapper): SQL {
  // A comparison with null is never true in SQL. Without this, two blank fields would count as
  // equal when a row compares source and target.
  return sql`nullif(${stored ?? folded(value)}, '')`;
}

function comparable(field: Field, timeZone: string): SQLWrapper {
  const value = field.value(timeZone);
  return field.type === "text" ? comparableText(value, field.folded) : value;
}

function rowCondition(definition: Definition, row: Criterion, timeZone: string): SQL {
  const source = sources.get(definition.source);
  const field = fieldOf(source, row.fieldId);
  if (!source || !field) throw new Error(`The source ${definition.source} has no field ${row.fieldId}.`);
  const compare = comparisons[row.operator];
  // someName gets the comparison as a callback, to apply to names of its own choosing; isWhole
  // tells it that the operator needs the full text and not a part. Where it is missing or gives
  // nothing, the field's own value is compared.
  const withValue = (subject: Field) => {
    const value = typedValue(row, subject, timeZone);
    const isWhole = ["=", "in"].includes(row.operator);
    const { clientId } = definition;
    return (
      subject.someName?.((name) => compare(comparableText(name), value), { isWhole, clientId }) ??
      compare(comparable(subject, timeZone), value)
    );
  };
  if (row.targetFieldId === undefined) return withValue(field);

  const target = targets.get(definition.target ?? "");
  const targetField = fieldOf(target, row.targetFieldId);
  if (!target || !targetField) throw new Error(`${definition.target} has no field ${row.targetFieldId}.`);
  // With a typed value the target field is tested and the source field takes no part in the SQL.
  // The row 101 "contains" "cancel" with target 501 looks for "cancel" in field 501.
  const comparison = comparesFields(row)
    ? compare(comparable(field, timeZone), comparable(targetField, timeZone))
    : withValue(targetField);
  // One matching target row of the person is enough. Each criteria row gets its own `exists`, so
  // two rows joined by AND may be met by two different payments.
  return sql`exists (select from ${target.table} where ${target.table.personId} = ${source.personId} and ${comparison})`;
}

/** A rule as a condition on `everybody`. AND binds before OR. */
export function ruleCondition(definition: Definition, timeZone: string): SQL {
  const alternatives: SQL[][] = [];
  for (const [i, row] of definition.criteria.entries()) {
    // A connector belongs to the row before the gap, so the last one is never read. Rows a OR b
    // AND c become [[a], [b, c]]; the first row has no predecessor and opens the first group.
    if (definition.criteria[i - 1]?.connector !== "AND") alternatives.push([]);
    alternatives.at(-1)?.push(rowCondition(definition, row, timeZone));
  }
  // Without rows, or() gives undefined, and the rule then selects nobody instead of everybody.
  const rows = or(...alternatives.map((all) => and(...all))) ?? sql`false`;
  return sql`(${sources.get(definition.source)?.holds} and ${rows})`;
}
