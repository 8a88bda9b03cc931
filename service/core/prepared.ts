import { createHash } from "node:crypto";
import { is, sql } from "drizzle-orm";
import { type AnyPgColumn, PgTransaction } from "drizzle-orm/pg-core";
import type { Db } from "./database";

interface Preparable<Statement> {
  toSQL(): { sql: string };
  prepare(name: string): Statement;
}

/**
 * Whether a column is one of the few keys in a placeholder. The limit cuts nothing: it makes PostgreSQL expect one key
 * at every call, so that it keeps one plan, by index. With `= any(...)` it plans anew, or reads small tables whole.
 */
export function inPlaceholder(column: AnyPgColumn, placeholder: string) {
  const keys = sql`${sql.placeholder(placeholder)}::${sql.raw(column.getSQLType())}[]`;
  return sql`${column} in (select unnest((select ${keys})) limit (select cardinality(${keys})))`;
}

const maxVariants = 500;

/**
 * For the hottest queries, where building the SQL costs more than running it: `query(db, variant).execute({ id })`.
 * What changes with each call is a `sql.placeholder("id")`. What takes few values, such as a language, may be an
 * argument: the statement is built once for each, so it must depend on nothing else, and they must survive JSON.
 */
export function prepared<Variant extends unknown[], Statement>(
  build: (db: Db, ...variant: Variant) => Preparable<Statement>,
): (db: Db, ...variant: Variant) => Statement {
  const byDatabase = new WeakMap<Db, Map<string, Statement>>();
  return (db, ...variant) => {
    // A statement is bound to its connection, so a transaction's is not cached.
    if (is(db, PgTransaction)) return build(db as Db, ...variant).prepare("");
    const statements = byDatabase.get(db) ?? new Map<string, Statement>();
    byDatabase.set(db, statements);
    const key = JSON.stringify(variant);
    let statement = statements.get(key);
    if (!statement) {
      const query = build(db, ...variant);
      statement = query.prepare(createHash("sha1").update(query.toSQL().sql).digest("hex"));
    }
    // A Map keeps insertion order: the least recently used comes first.
    statements.delete(key);
    statements.set(key, statement);
    if (statements.size > maxVariants) statements.delete(statements.keys().next().value ?? "");
    return statement;
  };
}
