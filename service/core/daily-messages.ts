import type { Channel } from "../tables/outbox";
import type { Config } from "./config";
import type { Db } from "./database";
import { tryConsume } from "./rate-limit";
import { Refusal } from "./refusal";

/**
 * Counts messages to addresses that an organisation chooses, unless they exceed its share of the day: anybody can
 * found one. Call it in the transaction of the send, so that one that is rolled back uses nothing up.
 */
export const tryCountMessages = (
  tx: Db,
  config: Config,
  clientId: number,
  channel: Channel,
  amount: number,
) =>
  tryConsume(
    tx,
    clientId,
    { name: `messages by ${channel}`, max: config.dailyMessages, minutes: 24 * 60 },
    amount,
  );

/** As `tryCountMessages` for mails, but throws the refusal. */
export async function countMails(tx: Db, config: Config, clientId: number, amount: number) {
  if (amount > 0 && !(await tryCountMessages(tx, config, clientId, "email", amount)))
    throw new Refusal(
      400,
      `An organisation may send ${config.dailyMessages} mails a day. Please try again tomorrow.`,
    );
}
