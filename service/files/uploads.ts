import type { FastifyReply, FastifyRequest } from "fastify";
import type { Caller } from "../core/caller";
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

export async function finishUpload<T>(request: FastifyRequest, work: () => Promise<T>): Promise<T> {
  arrived.add(request);
  try {
    return await work();
  } finally {
    uploads.get(request.caller?.userId ?? 0)?.delete(request);
  }
}
