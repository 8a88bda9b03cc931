import { isIPv6 } from "node:net";
import type { FastifyRequest } from "fastify";
import type { PublicLimit } from "../../contract/endpoint";
import { bareAddress } from "./addresses";
import type { Config } from "./config";
import type { Db } from "./database";
import { type Limit, RateLimited, refund, tryConsume } from "./rate-limit";
import { Refusal } from "./refusal";

/** One IPv6 customer owns a whole /64, so that is what counts as one sender. */
function networkOf(address: string): string {
  if (!isIPv6(address)) return address;
  const [head = [], tail = []] = address.split("::").map((half) => half.split(":").filter(Boolean));
  const groups = [...head, ...Array(8 - head.length - tail.length).fill("0"), ...tail];
  return groups
    .slice(0, 4)
    .map((group) => Number.parseInt(group, 16).toString(16))
    .join(":");
}

/** `request.ip` believes trusted proxies only. */
export const networkOfSender = (request: FastifyRequest) => networkOf(bareAddress(request.ip ?? ""));

/** The key of the sender's counters; none for an exempt address. */
export function senderKey({ unlimitedAddresses }: Config, request: FastifyRequest): string | undefined {
  const address = bareAddress(request.ip ?? "");
  const isExempt = unlimitedAddresses.check(address, isIPv6(address) ? "ipv6" : "ipv4");
  return isExempt ? undefined : networkOf(address);
}

const limits: Record<PublicLimit, (route?: string) => Limit> = {
  calls: (route) => ({ name: `calls of ${route}`, max: 100, minutes: 60 }),
  codes: () => ({ name: "mailed codes", max: 100, minutes: 60 }),
  signUps: () => ({ name: "sign-ups", max: 100, minutes: 60 }),
  failures: () => ({ name: "failed sign-ins", max: 100, minutes: 15 }),
  reads: () => ({ name: "public reads", max: 3000, minutes: 1 }),
};

/** By limit and sender, the requests that this process is at work on. Each counts as a failure until it has gone well. */
const underWay = new Map<string, Promise<unknown>>();

/** Does a stranger's request within the sender's limit. A failure is a thrown refusal, or a result that `hasFailed`. */
export async function limitSender<T>(
  { db, config }: { db: Db; config: Config },
  request: FastifyRequest,
  counted: PublicLimit,
  work: () => Promise<T>,
  hasFailed: (result: T) => boolean = () => false,
): Promise<T> {
  const key = senderKey(config, request);
  if (key === undefined) return work();
  const limit = limits[counted](request.routeOptions.url);
  const place = `${limit.name} ${key}`;
  while (!(await tryConsume(db, key, limit))) {
    const others = underWay.get(place);
    if (!others) throw new RateLimited(limit);
    // An office's people come together, and most of them go well.
    await others;
  }
  if (counted === "reads") return work();
  const done = counted === "failures" ? refundSuccess(db, key, limit, work, hasFailed) : work();
  const all: Promise<unknown> = Promise.allSettled([underWay.get(place), done]).then(() => {
    if (underWay.get(place) === all) underWay.delete(place);
  });
  underWay.set(place, all);
  return done;
}

async function refundSuccess<T>(
  db: Db,
  key: string,
  limit: Limit,
  work: () => Promise<T>,
  hasFailed: (result: T) => boolean,
): Promise<T> {
  const result = await work().catch(async (error) => {
    // Our own breakdown is not the sender's failure.
    if (!(error instanceof Refusal)) await refund(db, key, limit).catch(() => {});
    throw error;
  });
  if (!hasFailed(result)) await refund(db, key, limit);
  return result;
}

/**
 * Takes back what this request counted for its sender, because it went well: a whole office may share one address.
 * Call it outside a transaction.
 */
export async function refundSender(
  { db, config }: { db: Db; config: Config },
  request: FastifyRequest,
  counted: PublicLimit,
) {
  const key = senderKey(config, request);
  if (key !== undefined) await refund(db, key, limits[counted](request.routeOptions.url));
}
