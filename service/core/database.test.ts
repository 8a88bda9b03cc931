import { setTimeout } from "node:timers/promises";
import { sql } from "drizzle-orm";
import { expect, test } from "vitest";
import { startTestService } from "../testing/service";

/** The embedded database has no connections to lose. */
test.skipIf(!process.env.TEST_DATABASE_URL)(
  "a server that goes away during a transaction ends that transaction and nothing else",
  async () => {
    const { db, close } = await startTestService();
    const lost = db.transaction(async (tx) => {
      const { rows } = (await tx.execute(sql`select pg_backend_pid() as id`)) as unknown as {
        rows: { id: number }[];
      };
      await db.execute(sql`select pg_terminate_backend(${rows[0]?.id})`);
      // Nothing is asked of the database just now.
      await setTimeout(100);
    });
    await expect(lost).rejects.toThrow();
    await db.execute(sql`select 1`);
    await close();
  },
);
