import { isIPv6 } from "node:net";
import type { FastifyRequest } from "fastify";
import type { PublicLimit } from "../../contract/endpoint";
import { bareAddress } from "./addresses";
import type { Config } from "./config";
import type { Db } from "./database";
import { type Limit, RateLimited, refund, tryConsume } from "./rate-limit";
import { Refusal } from "./refusal";

/** A home with IPv6 may have a whole /56, so that is what counts as one sender. */
function networkOf(address: string): string {
  if (!isIPv6(address)) return address;
  const [head = [], tail = []] = address.split("::").map((half) => half.split(":").filter(Boolean));
  const groups = [...head, ...Array(8 - head.length - tail.length).fill("0"), ...tail];
  const digits = groups.map((group) => group.toLowerCase().padStart(4, "0")).join("");
  return digits.slice(0, 56 / 4);
}

/** `request.ip` believes trusted proxies only. */
export const networkOfSender = (request: FastifyRequest) => networkOf(bareAddress(request.ip ?? ""));

/** Five digits are soon guessed, so wrong codes count for every address. */
function isExempt({ unlimitedAddresses }: Config, request: FastifyRequest, counted: PublicLimit): boolean {
  const address = bareAddress(request.ip ?? "");
  return counted !== "wrongCodes" && unlimitedAddresses.check(address, isIPv6(address) ? "ipv6" : "ipv4");
}

/** Room for an office or school of thousands behind one address. */
const limits: Record<PublicLimit, (route?: string) => Limit> = {
  calls: (route) => ({ name: `calls of ${route}`, max: 3000, minutes: 60 }),
  codes: () => ({ name: "mailed codes", max: 3000, minutes: 60 }),
  signUps: () => ({ name: "sign-ups", max: 1000, minutes: 60 }),
  failures: () => ({ name: "failed sign-ins", max: 3000, minutes: 15 }),
  wrongCodes: () => ({ name: "wrong mailed codes", max: 1000, minutes: 60 }),
  reads: () => ({ name: "public reads", max: 20_000, minutes: 1 }),
};

/** Whoever has typed the right code reads this too. */
const refusalOf = (counted: PublicLimit, limit: Limit) =>
  counted === "wrongCodes"
    ? new RateLimited(
        limit,
        "Too many wrong codes came from your network. Please try again in an hour, or switch off Wi-Fi and try now.",
        "credentials_networkBlocked",
      )
    : new RateLimited(limit);

const countsFailuresAlone = (counted: PublicLimit) => counted === "failures" || counted === "wrongCodes";

/**
 * Does a stranger's request within the sender's limit. Of "failures" and "wrongCodes", only those count: thrown refusals, and
 * results that `hasFailed`. Each counts before the work, so that parallel guesses all count.
 */
export async function limitSender<T>(
  { db, config }: { db: Db; config: Config },
  request: FastifyRequest,
  counted: PublicLimit,
  work: () => Promise<T>,
  hasFailed: (result: T) => boolean = () => false,
): Promise<T> {
  if (isExempt(config, request, counted)) return work();
  const key = networkOfSender(request);
  const limit = limits[counted](request.routeOptions.url);
  if (!(await tryConsume(db, key, limit))) throw refusalOf(counted, limit);
  if (!countsFailuresAlone(counted)) return work();
  const result = await work().catch(async (error) => {
    // Our own breakdown is not the sender's failure.
    if (!(error instanceof Refusal)) await refund(db, key, limit);
    throw error;
  });
  if (!hasFailed(result)) await refund(db, key, limit);
  return result;
}
