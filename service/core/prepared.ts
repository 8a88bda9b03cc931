import { createHash } from "node:crypto";
import type { Db } from "./database";

interface Preparable<Statement> {
  toSQL(): { sql: string };
  prepare(name: string): Statement;
}

/**
 * For queries that run with almost every request: building SQL costs more than running it. Write the values as
 * `sql.placeholder("id")` and call `query(db).execute({ id })`. In a transaction it is built anew each time.
 */
export function prepared<Statement>(build: (db: Db) => Preparable<Statement>): (db: Db) => Statement {
  const statements = new WeakMap<Db, Statement>();
  let name: string | undefined;
  return (db) => {
    let statement = statements.get(db);
    if (!statement) {
      const query = build(db);
      name ??= createHash("sha1").update(query.toSQL().sql).digest("hex");
      statement = query.prepare(name);
      statements.set(db, statement);
    }
    return statement;
  };
}
