/*
 * Runs the clean-up once against a real test database that holds rows on both sides of its two
 * time limits, then reads each table back. The ages show where the limits lie: that of mail texts
 * between 20 and 40 days, that of records between 40 and 95.
 */
import { eq, sql } from "drizzle-orm";
import { expect, test } from "vitest";
import { importJob, importRow } from "../tables/files";
import { outbox } from "../tables/outbox";
import { loginSession, menuVisit } from "../tables/sign-in";
import { startTestService } from "../testing/service";
import { daysAgo } from "./days";
import { deleteOldRecords } from "./retention";

test("personal records end after their days; counts, waiting mails and the latest sign-in stay", async () => {
  const { db, app, as, close } = await startTestService();
  const { userId } = await as("reporter");
  // The later select has no filter, so the table must hold only the rows inserted here.
  await db.delete(outbox);
  await db.insert(outbox).values(
    [100, 40, 20].flatMap((days) => {
      // Each age gives a sent mail, a waiting one without `sentAt`, and a sent push.
      const row = {
        subject: "Your report",
        body: `${days}`,
        recipient: "a@b.example",
        createdAt: daysAgo(days),
      };
      const sentAt = daysAgo(days);
      return [
        { ...row, channel: "email" as const, sentAt },
        { ...row, channel: "email" as const },
        { ...row, channel: "push" as const, sentAt },
      ];
    }),
  );
  // A newer session left here would count as the latest one, and "95" would be deleted too.
  await db.delete(loginSession);
  for (const days of [200, 100, 95]) {
    const times = { openedAt: daysAgo(days), expiresAt: daysAgo(days) };
    const [session] = await db
      .insert(loginSession)
      .values({ accountId: userId, cookieHash: String(days), ...times })
      .returning();
    // Visits hold their session back, so the sessions can only go if the visits went first.
    await db.insert(menuVisit).values({ sessionId: session?.id ?? 0, menuId: "1", at: daysAgo(days) });
  }
  const job = {
    clientId: 11,
    accountId: userId,
    kind: "people",
    fileName: "a.xlsx",
    recipients: [],
    total: 5000,
  };
  await db.insert(importJob).values({ ...job, id: 1, inserted: 5000, createdAt: daysAgo(100) });
  // More than two batches of 2000, so the deletion has to loop: 2000, 2000, then 1000.
  await db.execute(sql`
    insert into import_row (job_id, row_number, status, cells)
    select 1, n, 'inserted', '{"name": "Ida"}' from generate_series(1, 5000) n`);

  await deleteOldRecords(db, app.service.config);
  const mails = await db.select().from(outbox).orderBy(outbox.id);
  // All from 100 days ago are gone, even the waiting one. At 40 days the push is gone and the sent
  // mail is blank.
  expect(
    mails.map(({ channel, subject, body, sentAt }) => [channel, subject, body, Boolean(sentAt)]),
  ).toEqual([
    ["email", "", "", true],
    ["email", "Your report", "40", false],
    ["email", "Your report", "20", true],
    ["email", "Your report", "20", false],
    ["push", "Your report", "20", true],
  ]);
  expect(await db.select().from(menuVisit)).toEqual([]);
  expect(await db.select().from(loginSession)).toMatchObject([{ cookieHash: "95" }]);
  expect(await db.select().from(importRow).where(eq(importRow.jobId, 1))).toEqual([]);
  expect(await db.select().from(importJob).where(eq(importJob.id, 1))).toMatchObject([{ inserted: 5000 }]);
  await close();
});
