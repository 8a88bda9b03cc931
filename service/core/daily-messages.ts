import { eq } from "drizzle-orm";
import { client } from "../tables/clients";
import type { Config } from "./config";
import { type Db, single } from "./database";
import { consumeUpTo, type Limit, tryConsume } from "./rate-limit";
import { Refusal } from "./refusal";

/** All messages of an organisation that the operator has not released: anybody can found one, and mail anybody. */
const unreleased = { name: "messages of a new organisation", max: 50, minutes: 24 * 60 };

export async function isReleased(db: Db, clientId: number): Promise<boolean> {
  const found = await db.select({ is: client.isReleased }).from(client).where(eq(client.id, clientId));
  return single(found).is;
}

/** How many messages of one kind, such as "messages by email", an organisation may send to addresses that it chooses. */
export const dailyLimit = async (db: Db, config: Config, clientId: number, kind: string): Promise<Limit> =>
  (await isReleased(db, clientId))
    ? { name: kind, max: config.dailyMessages, minutes: 24 * 60 }
    : { ...unreleased, max: Math.min(unreleased.max, config.dailyMessages) };

/** Tells founders what to ask for, because waiting does not lift this limit. */
export const limitUntilRelease = ({ max }: Limit) =>
  `A new organisation may send ${max} messages a day until the operator of this service releases it.`;

const mails = "messages by email";

/** Counts as many mails as the organisation may still send today, and gives their number. */
export const countMailsUpTo = async (tx: Db, config: Config, clientId: number, amount: number) =>
  consumeUpTo(tx, clientId, await dailyLimit(tx, config, clientId, mails), amount);

/**
 * Counts mails, or refuses them all. Call it in the transaction of the send, so that one that is rolled back uses
 * nothing up.
 */
export async function countMails(tx: Db, config: Config, clientId: number, amount: number) {
  const limit = await dailyLimit(tx, config, clientId, mails);
  if (amount > 0 && !(await tryConsume(tx, clientId, limit, amount)))
    throw new Refusal(
      400,
      (await isReleased(tx, clientId))
        ? `An organisation may send ${limit.max} mails a day. Please try again tomorrow.`
        : limitUntilRelease(limit),
    );
}
