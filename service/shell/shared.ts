import type { Config } from "../core/config";
import type { Db } from "../core/database";
import { canSend } from "../core/outbox";
import { ownDetails } from "./queries";

/** The own address, where it is not confirmed: a forgotten password would then open a new account. */
export async function addressToConfirm(db: Db, config: Config, accountId: number) {
  if (config.identityUrl || !canSend(config, "email")) return undefined;
  const own = await ownDetails(db, accountId);
  return own?.hasPassword && !own.isEmailProved && own.emailId ? own.emailId : undefined;
}
