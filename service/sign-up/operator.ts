import { parseArgs } from "node:util";
import { and, eq, sql } from "drizzle-orm";
import type { Config } from "../core/config";
import type { Db } from "../core/database";
import { listGivenUp, sendAgain } from "../core/failed-messages";
import { Refusal } from "../core/refusal";
import { setExpiredPassword } from "../credentials/shared";
import { account } from "../tables/people";
import { applicantOf } from "./applicant";
import { companyNameOf, foundOrganisation } from "./founding";

const usage = () =>
  new Refusal(
    400,
    `Make an administrator the operator:
  npm run operator -- <login name>
List the messages that could not be sent, or send them again:
  npm run operator -- --unsent
  npm run operator -- --send-again
Found an organisation whose administrator is the operator:
  npm run operator -- <e-mail address> --organisation <name> --first-name <name> --last-name <name>`,
  );

function parse(args: string[]) {
  const text = { type: "string" } as const;
  const flag = { type: "boolean" } as const;
  const options = {
    ...{ organisation: text, "first-name": text, "last-name": text },
    ...{ unsent: flag, "send-again": flag },
  };
  try {
    return parseArgs({ args, options, allowPositionals: true });
  } catch {
    throw usage();
  }
}

async function makeOperator(db: Db, loginName: string) {
  const isNamed = sql`lower(${account.loginName}) = lower(${loginName.trim()})`;
  const changed = await db
    .update(account)
    .set({ isOperator: true })
    .where(and(isNamed, eq(account.isAdmin, true), eq(account.active, true)))
    .returning({ id: account.id });
  if (changed.length === 0) throw new Refusal(404, `No active administrator signs in as "${loginName}".`);
  return `${loginName} is now an operator.`;
}

/** The command `npm run operator`, the only way to make an operator. Returns what it prints. */
export async function operatorCommand(db: Db, config: Config, args: string[]): Promise<string> {
  const { positionals, values } = parse(args);
  if (values.unsent) return listGivenUp(db);
  if (values["send-again"]) return sendAgain(db);
  const [loginName] = positionals;
  if (!loginName || positionals.length > 1) throw usage();
  if (Object.keys(values).length === 0) return makeOperator(db, loginName);

  const { organisation, "first-name": firstName, "last-name": lastName } = values;
  if (!organisation || !firstName || !lastName) throw usage();
  const name = companyNameOf(organisation);
  const founder = await applicantOf(db, { emailId: loginName, firstName, lastName });
  return db.transaction(async (tx) => {
    const { accountId } = await foundOrganisation(tx, { name, regType: "E", timeZone: "UTC" }, founder);
    const done = `${name} was founded. ${await makeOperator(tx, founder.emailId)}`;
    if (config.identityUrl)
      return `${done}\nSign in at your identity server, which must have verified this address.`;
    const password = await setExpiredPassword(tx, config, accountId);
    return `${done}\nSign in with this password; you will then choose your own:\n${password}`;
  });
}
