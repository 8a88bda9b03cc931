/*
 * Runs the deletions of expired and orphaned data side by side on an hourly timer. The parts of
 * the service are passed in through the Fastify instance, and each subject may add a cleanUp of
 * its own. A failure is logged and does not end the timer.
 */
import type { FastifyInstance } from "fastify";
import { vacuumGrownTables } from "./core/database";
import { forLog } from "./core/for-log";
import { dropExpiredMessages } from "./core/mailer";
import { deleteEndedCounters } from "./core/rate-limit";
import { deleteOldRecords } from "./core/retention";
import { deleteOldGeneratedFiles } from "./files/generated";
import { deleteUnusedRefreshTokens } from "./identity/external-sessions";
import { deleteOldCodes } from "./identity/one-time-codes";
import { deleteExpiredIdentityRecords } from "./identity/store";
import { deleteOldIdempotencyKeys } from "./requests/idempotency";
import { subjects } from "./subjects";

/**
 * In milliseconds. It is the interval and also the argument of deleteOrphans, so a change affects
 * both.
 */
const hour = 3600_000;

/** Deletes every hour what has expired, until the returned function is called. */
export function startCleanUp({ service, log }: FastifyInstance) {
  const { db, config, files } = service;
  // The tasks are started together, so one that fails does not stop the others. The log gets the
  // first failure of a run. The catch is needed because nobody awaits what the timer calls.
  const cleanUp = () =>
    Promise.all([
      deleteExpiredIdentityRecords(db),
      deleteUnusedRefreshTokens(db),
      deleteOldCodes(db),
      deleteEndedCounters(db),
      dropExpiredMessages(db),
      files.deleteOrphans(db, hour),
      deleteOldIdempotencyKeys(db),
      deleteOldRecords(db, config),
      deleteOldGeneratedFiles(service),
      config.databaseUrl ? undefined : vacuumGrownTables(db),
      ...Object.values(subjects).map((subject) => subject.cleanUp?.(service)),
    ]).catch((error) => log.error({ err: forLog(error) }, "Expired rows could not be deleted"));
  // The first run comes an hour after the start, not at once.
  const timer = setInterval(cleanUp, hour);
  // Prevents further runs, but does not wait for one that is under way.
  return () => clearInterval(timer);
}
