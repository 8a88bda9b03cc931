import { DrizzleQueryError } from "drizzle-orm";

/**
 * What the log gets of an error. A failed query quotes its values, a concern's text among them, PostgreSQL the row,
 * and libraries hang whole connections with all that waits in them onto theirs: nothing else is kept.
 */
export function forLog(error: unknown) {
  if (!(error instanceof Error)) return { message: "Something else than an error was thrown." };
  const isQuery = error instanceof DrizzleQueryError;
  const { message, code } = (isQuery ? (error.cause ?? {}) : error) as { message?: string; code?: string };
  // The stack begins with the error's own message.
  const calls = error.stack?.slice(error.stack.indexOf(error.message) + error.message.length);
  return { message, code, query: isQuery ? error.query : undefined, stack: calls };
}
