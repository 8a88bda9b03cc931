import { setImmediate } from "node:timers/promises";
import type { Db } from "./database";

/**
 * Looks up one row by its key, in one query with all that are asked for in the same turn of the event loop. Nothing is
 * cached: the query is sent after every call that it answers.
 */
export function batched<Row extends { key: unknown }>(load: (db: Db, keys: string[]) => Promise<Row[]>) {
  const open = new WeakMap<Db, { keys: string[]; rows: Promise<Row[]> }>();
  const start = (db: Db) => {
    const keys: string[] = [];
    const rows = setImmediate().then(() => {
      open.delete(db);
      return load(db, keys);
    });
    return { keys, rows };
  };
  return async (db: Db, key: string): Promise<Row | undefined> => {
    const batch = open.get(db) ?? start(db);
    open.set(db, batch);
    batch.keys.push(key);
    return (await batch.rows).find((row) => row.key === key);
  };
}
