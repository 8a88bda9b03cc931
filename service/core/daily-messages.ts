import { eq } from "drizzle-orm";
import { client } from "../tables/clients";
import { type Db, single } from "./database";
import { type Limit, tryConsume, usesLeft } from "./rate-limit";
import { Refusal } from "./refusal";

/** All messages of an organisation that the operator has not released, to people who have not confirmed their address. */
const toStrangers: Limit = { name: "messages of a new organisation", max: 50, minutes: 24 * 60 };

export async function isReleased(db: Db, clientId: number): Promise<boolean> {
  const found = await db.select({ is: client.isReleased }).from(client).where(eq(client.id, clientId));
  return single(found).is;
}

/** Up to how many people who have never been in an organisation may write to today. Nobody takes these until `tx` ends. */
export const leftForStrangers = async (tx: Db, clientId: number) =>
  (await isReleased(tx, clientId)) ? Number.POSITIVE_INFINITY : usesLeft(tx, clientId, toStrangers);

/** Counts as many of these messages as are left today, and gives their number. */
export async function takeForStrangers(tx: Db, clientId: number, wanted: number): Promise<number> {
  const taken = Math.min(wanted, await usesLeft(tx, clientId, toStrangers));
  return taken > 0 && (await tryConsume(tx, clientId, toStrangers, taken)) ? taken : 0;
}

/** For whoever waits for the message, or for its organisation's administrator. */
export const heldBack = () =>
  new Refusal(
    429,
    "This organization is new, and has written today to as many people as it may who have not confirmed their address. " +
      "Please try again tomorrow, or ask the operator of this service to release the organization.",
    { messageKey: "refusal_newOrganisation" },
  );
