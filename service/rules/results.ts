/*
 * Describes the people of a selection in two ways: as statistics for each field, and as a CSV file
 * with a row for each person. Both take the fields of the rules' sources, turn each into one SQL
 * expression through filled, and query everybody once under the selection's condition. The values
 * of a row come back as one array of texts, so only their position ties them to a field, and the
 * order of fields must stay the same from query to result.
 */
import { type SQL, sql } from "drizzle-orm";
import { type Db, single } from "../core/database";
import { shownDay } from "../core/dates";
import { assertExportable, maxExportRows } from "../files/generated";
import { writeCsv } from "../files/spreadsheets";
import { person } from "../tables/people";
import type { Selection } from "./selection";
import { everybody, type Field, type FieldType, sources } from "./sources";

/** Of several sources, each field once. */
const fieldsOf = ({ rules }: Selection): Field[] => [
  ...new Set(rules.flatMap(({ source }) => sources.get(source)?.fields ?? [])),
];

function filled({ type, words, value }: Field, timeZone: string) {
  // Looks the stored key up in a JSON object, so that F reads Female. A key without a word gives
  // null and counts as missing.
  if (words) return sql`${JSON.stringify(words)}::text::jsonb ->> ${value(timeZone)}`;
  return type === "text" ? sql`nullif(${value(timeZone)}, '')` : sql`${value(timeZone)}`;
}

/** Least, greatest, mean and sample deviation. The deviation of dates is in days. */
const aggregates: Record<FieldType, (value: SQL) => SQL[]> = {
  number: (value) => [
    sql`min(${value})`,
    sql`max(${value})`,
    sql`round(avg(${value}), 2)`,
    sql`round(stddev_samp(${value}), 2)`,
  ],
  // A mean needs numbers, so dates become days since 1970-01-01: the 2nd and the 5th of that month
  // are 1 and 4, their mean 2.5 rounds to 3, and that is the 4th.
  date: (value) => [
    sql`min(${value})`,
    sql`max(${value})`,
    sql`date 'epoch' + round(avg(${value} - date 'epoch'))::integer`,
    sql`round(stddev_samp(${value} - date 'epoch'), 2)`,
  ],
  // By character code, which is the same on every server.
  text: (value) => [sql`min(${value} collate "C")`, sql`max(${value} collate "C")`, sql`null`, sql`null`],
};

const asTexts = (values: SQL[]) =>
  sql<string[]>`array[${sql.join(
    values.map((value) => sql`coalesce((${value})::text, '')`),
    sql`, `,
  )}]`;

/** One row for each field of the rules' sources, from one query. */
export async function statisticsOf(db: Db, selection: Selection) {
  const fields = fieldsOf(selection);
  if (fields.length === 0) return [];
  const figures = fields.flatMap((field) => {
    const value = filled(field, selection.timeZone);
    return [sql`count(${value})`, ...aggregates[field.type](value)];
  });
  const { total, texts } = single(
    await db
      .select({ total: sql`count(*)`.mapWith(Number), texts: asTexts(figures) })
      .from(everybody)
      .where(selection.condition),
  );
  const ruleName = selection.rules.map(({ name }) => name).join(", ");
  return fields.map(({ id, name, type }, i) => {
    // Five texts belong to a field, its count and four aggregates, so each list of aggregates must
    // keep four entries. The third field starts at index 10.
    const [count, min, max, average, standardDeviation = ""] = texts.slice(5 * i);
    // The pages of rules are in English.
    const asShown = (value = "") => (type === "date" && value ? shownDay(value, 1) : value);
    // With nobody selected, total is 0 and stays 0 instead of being divided by. Of 8 people, 6
    // with a value give 25.00.
    const missingValuesPercentage = (total && (100 * (total - Number(count))) / total).toFixed(2);
    const shown = { minValue: asShown(min), maxValue: asShown(max), averageValue: asShown(average) };
    return {
      id,
      ruleName,
      columnName: name,
      missingValuesPercentage,
      totalRecords: total,
      ...shown,
      standardDeviation,
    };
  });
}

export async function csvOf(db: Db, selection: Selection): Promise<Buffer> {
  const fields = fieldsOf(selection);
  // Spreadsheets of every country read a day written YYYY-MM-DD.
  const cells = fields.map((field) => filled(field, selection.timeZone));
  // Reads at most one row beyond the limit, which is enough to notice a selection that is too
  // large.
  const rows = await db
    .select({ cells: asTexts(cells) })
    .from(everybody)
    .where(selection.condition)
    .orderBy(person.id)
    .limit(maxExportRows + 1);
  assertExportable(rows.length);
  return writeCsv([fields.map(({ name }) => name), ...rows.map((row) => row.cells)]);
}
