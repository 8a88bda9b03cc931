import pg from "pg";

export const template = "concern_tests";

type Query = (statement: string) => Promise<unknown>;

/** Runs statements that concern whole databases. */
export async function withServer<T>(url: string, work: (query: Query) => Promise<T>): Promise<T> {
  const connection = new pg.Client({ connectionString: url });
  await connection.connect();
  try {
    return await work((statement) => connection.query(statement));
  } finally {
    await connection.end();
  }
}
