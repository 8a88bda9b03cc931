import { isIPv6 } from "node:net";
import type { FastifyRequest } from "fastify";
import type { PublicLimit } from "../../contract/endpoint";
import { bareAddress } from "./addresses";
import type { Config } from "./config";
import type { Db } from "./database";
import { type Limit, RateLimited, rateLimit, refund, tryConsume } from "./rate-limit";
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

/** What this process does for one sender under one limit. Each request counts as a failure until it has gone well. */
interface Work {
  underWay: Set<Promise<unknown>>;
  refunds: number;
}

const workBySender = new Map<string, Work>();

const placeOf = (limit: Limit, key: string) => `${limit.name} ${key}`;

/** Others can see this request until it has ended, so that they wait for the use that it may give back. */
function show<T>(place: string, request: Promise<T>): Work {
  const work = workBySender.get(place) ?? { underWay: new Set(), refunds: 0 };
  workBySender.set(place, work);
  const ended = request
    .catch(() => {})
    .then(() => {
      work.underWay.delete(ended);
      if (!work.underWay.size) workBySender.delete(place);
    });
  work.underWay.add(ended);
  return work;
}

async function giveBack(db: Db, key: string, limit: Limit) {
  await refund(db, key, limit);
  const work = workBySender.get(placeOf(limit, key));
  if (work) work.refunds++;
}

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
  if (counted === "reads") {
    await rateLimit(db, key, limit);
    return work();
  }
  const attempt = async () => {
    if (!(await tryConsume(db, key, limit))) return;
    return {
      result: await (counted === "failures" ? refundSuccess(db, key, limit, work, hasFailed) : work()),
    };
  };
  for (;;) {
    const attempted = attempt();
    const others = show(placeOf(limit, key), attempted);
    const { refunds } = others;
    const done = await attempted;
    if (done) return done.result;
    // An office's people come together, and most of them go well: also while this one was being refused.
    if (others.refunds === refunds) await Promise.all(others.underWay);
    if (others.refunds === refunds) throw new RateLimited(limit);
  }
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
    if (!(error instanceof Refusal)) await giveBack(db, key, limit).catch(() => {});
    throw error;
  });
  if (!hasFailed(result)) await giveBack(db, key, limit);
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
  if (key !== undefined) await giveBack(db, key, limits[counted](request.routeOptions.url));
}
