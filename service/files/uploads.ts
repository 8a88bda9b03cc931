import type { FastifyReply, FastifyRequest } from "fastify";
import type { Caller } from "../core/caller";
import type { Config } from "../core/config";
import type { Db } from "../core/database";
import { RateLimited, refund, tryConsume } from "../core/rate-limit";
import { Refusal } from "../core/refusal";

const mostAtOnce = 3;
const uploads = new Map<number, Set<FastifyRequest>>();
/** What has arrived counts until it is done, also when nobody waits for the answer any more. */
const arrived = new WeakSet<FastifyRequest>();

/** Before its body is read. Whoever sends files by the dozen at once would take the memory that everybody needs. */
export function startUpload({ userId }: Caller, request: FastifyRequest, reply: FastifyReply) {
  const isSmall = Number(request.headers["content-length"] ?? Number.POSITIVE_INFINITY) < 1_000_000;
  if (isSmall) return;
  const own = uploads.get(userId) ?? new Set();
  uploads.set(userId, own);
  if (own.size >= mostAtOnce) {
    // Lost connections say nothing: whoever tries again on a poor line must not wait until they are given up.
    const stalled = [...own].find((earlier) => !earlier.raw.complete);
    if (!stalled)
      throw new Refusal(429, "Your earlier files are still on their way. Please wait a moment.", {
        messageKey: "refusal_uploading",
      });
    own.delete(stalled);
    stalled.raw.destroy();
  }
  own.add(request);
  reply.raw.once("close", () => arrived.has(request) || own.delete(request));
}

/** Smaller bodies hold little but text, and a report must get through also after the day's files are used up. */
const freeBytes = 32_000;

function uploadedBytes({ attachment, headers, body }: FastifyRequest): number {
  if (attachment?.length) return attachment.length;
  const sent = Number(headers["content-length"] ?? JSON.stringify(body).length);
  return sent > freeBytes ? Math.round(sent * 0.75) : 0;
}

/** Does the work of an upload that has arrived, within the person's daily limit. A refused one is not counted. */
export async function finishUpload<T>(
  { db, config }: { db: Db; config: Config },
  request: FastifyRequest,
  work: () => Promise<T>,
): Promise<T> {
  arrived.add(request);
  const userId = request.caller?.userId ?? 0;
  const limit = { name: "uploaded bytes", max: config.dailyUploadBytes, minutes: 24 * 60 };
  const bytes = uploadedBytes(request);
  try {
    if (bytes === 0) return await work();
    if (!(await tryConsume(db, userId, limit, bytes)))
      throw new RateLimited(
        limit,
        "You have sent too many files today. Please send this without its file, or try again tomorrow.",
        "refusal_uploadLimit",
      );
    return await work().catch(async (error) => {
      await refund(db, userId, limit, bytes).catch(() => {});
      throw error;
    });
  } finally {
    uploads.get(userId)?.delete(request);
  }
}
