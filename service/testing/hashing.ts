import { AsyncLocalStorage } from "node:async_hooks";
import { PgDatabase } from "drizzle-orm/pg-core";
import { vi } from "vitest";

const inTransaction = new AsyncLocalStorage<true>();

const { transaction } = PgDatabase.prototype;
PgDatabase.prototype.transaction = function (work, ...options) {
  return transaction.call(this, (tx) => inTransaction.run(true, () => work(tx)), ...options) as never;
};

/** Others wait for an open transaction, and hashing takes long: every test fails that brings the two together. */
vi.mock("@node-rs/argon2", async (load) => {
  const library = await load<typeof import("@node-rs/argon2")>();
  const hash: typeof library.hash = (...request) => {
    if (inTransaction.getStore()) throw new Error("Hash before the transaction: others wait for it.");
    return library.hash(...request);
  };
  return { ...library, hash };
});
