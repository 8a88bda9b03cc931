/** A text in the map server's filters. */
export const literal = (value: string) => `'${value.replaceAll("'", "''")}'`;

export const isIn = (field: string, values: readonly string[]) =>
  `${field} IN(${values.map(literal).join(",")})`;

/** Several names as `GeoMapConfiguration` takes them. */
export const commaList = (values: readonly string[]) => values.map((value) => `${value},`).join("");

export const ofProject = (projectId: string, topic?: string) =>
  `PROJECTID = ${projectId}${topic === undefined ? "" : ` AND TOPIC=${literal(topic)}`}`;

/** A date box's YYYY-MM-DD as month, day and year. */
export const filterDate = (day: string, separator = "-") =>
  day.replace(/^(\d+)-(\d+)-(\d+)$/, ["$2", "$3", "$1"].join(separator));

/** Ranges are written as "300-400". With "All" among them, or with none, every index counts. */
export function satisfactionClause(type: string, ranges: readonly string[]): string {
  const conditions = ranges.map((range) =>
    range.replace(/^(\d+)-(\d+)$/, "(OVERALLCSI >=$1 AND OVERALLCSI<=$2)"),
  );
  const isAll = ranges.length === 0 || ranges.includes("All");
  return `(${isAll ? "1=1" : conditions.join(" OR ")}) AND CSITYPE=${literal(type)}`;
}
