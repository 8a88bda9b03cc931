import type { FastifyReply, FastifyRequest } from "fastify";
import type { Config } from "../core/config";
import type { Db } from "../core/database";
import { RateLimited, refund, tryConsume } from "../core/rate-limit";
import { Refusal } from "../core/refusal";

const maxParallelUploads = 3;
const uploads = new Map<number, Set<FastifyRequest>>();
/** A fully received upload counts until it is processed, even if its sender has disconnected. */
const arrived = new WeakSet<FastifyRequest>();

/** Limits one person's parallel uploads, to bound memory. Call it before the body is read. */
export function startUpload({ userId }: { userId: number }, request: FastifyRequest, reply: FastifyReply) {
  const isSmall = Number(request.headers["content-length"] ?? Number.POSITIVE_INFINITY) < 1_000_000;
  if (isSmall) return;
  const own = uploads.get(userId) ?? new Set();
  uploads.set(userId, own);
  if (own.size >= maxParallelUploads) {
    // A dead connection is not noticed for minutes, so a retry replaces a stalled upload.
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
  { userId }: { userId: number },
  request: FastifyRequest,
  work: () => Promise<T>,
): Promise<T> {
  arrived.add(request);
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
