import { DrizzleQueryError } from "drizzle-orm";

/**
 * The loggable part of an error. The rest may hold query values, rows or whole connections, and so a concern's
 * text.
 */
export function forLog(error: unknown) {
  if (!(error instanceof Error)) return { message: "Something else than an error was thrown." };
  const isQuery = error instanceof DrizzleQueryError;
  const { message, code } = (isQuery ? (error.cause ?? {}) : error) as { message?: string; code?: string };
  // The stack begins with the error's own message.
  const calls = error.stack?.slice(error.stack.indexOf(error.message) + error.message.length);
  return { message, code, query: isQuery ? error.query : undefined, stack: calls };
}
