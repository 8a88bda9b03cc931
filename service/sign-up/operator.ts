/*
 * Carries out the operator's command and returns the text to print. operatorCommand parses the
 * arguments and picks one task: messages that failed, a release, a map, a promotion or a new
 * organisation. Promotion and founding both end in makeOperator, the first with an existing
 * administrator from administratorNamed, the second with the account it has just created. Wrong
 * usage and unclear names are thrown as a Refusal.
 */
import { parseArgs } from "node:util";
import { and, eq } from "drizzle-orm";
import { isAddress } from "../../contract/contact-rules";
import type { Config } from "../core/config";
import { type Db, single } from "../core/database";
import { listGivenUp, sendAgain } from "../core/failed-messages";
import { release } from "../core/outbox";
import { Refusal } from "../core/refusal";
import { isSameName } from "../core/text";
import { makeExpiredPassword } from "../credentials/shared";
import { accountsNamed, type NamedAccount } from "../identity/named-accounts";
import { restorePages } from "../people/shared";
import { client } from "../tables/clients";
import { account } from "../tables/people";
import { applicantOf } from "./applicant";
import { companyNameOf, foundOrganisation, isClientNamed, localTimeZone } from "./founding";
import { chooseMap } from "./maps";

const usage = () =>
  new Refusal(
    400,
    `Make an administrator the operator:
  npm run operator -- <e-mail address or login name>
List the messages that could not be sent, or send them again:
  npm run operator -- --unsent
  npm run operator -- --send-again
Choose the map on a project's dashboard:
  npm run operator -- --client <code> --project <code> --map <page>
Found an organisation whose administrator is the operator:
  npm run operator -- <e-mail address> --organisation <name> --first-name <name> --last-name <name>
Let an organisation that a stranger has founded send messages to everybody:
  npm run operator -- --release <organisation>`,
  );

function parse(args: string[]) {
  // The const assertions keep the literal types, from which parseArgs derives whether a value is a
  // string or a boolean.
  const text = { type: "string" } as const;
  const flag = { type: "boolean" } as const;
  const options = {
    organisation: text,
    "first-name": text,
    "last-name": text,
    release: text,
    client: text,
    project: text,
    map: text,
    unsent: flag,
    "send-again": flag,
  };
  try {
    // parseArgs is strict by default and throws on an unknown option or a missing value. Its error
    // is replaced by the usage text.
    return parseArgs({ args, options, allowPositionals: true });
  } catch {
    throw usage();
  }
}

const listed = (found: NamedAccount[]) =>
  found.map(
    ({ account: { userName, loginName }, client: { name } }) => `  ${userName} (${loginName}) of ${name}`,
  );

/**
 * The administrator who has proved a login name or address, or is an operator already. A plain name proves nothing in
 * an organisation that a stranger may have founded.
 */
async function administratorNamed(db: Db, name: string, organisation?: string): Promise<NamedAccount> {
  // Without an organisation this condition drops out, and administrators of all clients are
  // considered.
  const isMeant = and(
    eq(account.isAdmin, true),
    eq(account.active, true),
    organisation ? isClientNamed(organisation) : undefined,
  );
  const found = await accountsNamed(db, name, isMeant);
  // An address counts only if the account has proved that very address. A plain login name counts
  // only in a released organisation.
  const isProved = ({ account: { provedEmail }, client: { isReleased } }: NamedAccount) =>
    isAddress(name) ? isSameName(provedEmail ?? "", name) : isReleased;
  const proved = found.filter((one) => one.account.isOperator || isProved(one));
  const [chosen, ...others] = proved;
  // Matches exist but none is proved. They are listed so that the operator can see whom the name
  // would have meant, and the account stays as it is.
  if (!chosen && found.length > 0)
    throw new Refusal(
      400,
      `Nobody has proved "${name}" yet. It may be a stranger who calls themselves so:
${listed(found).join("\n")}
Let them confirm their e-mail address in their profile, and name that address.`,
    );
  if (!chosen) throw new Refusal(404, `No active administrator signs in as "${name}".`);
  // The name alone does not decide between several proved accounts, so none is picked and the
  // answer shows how to name one.
  if (others.length > 0)
    throw new Refusal(
      400,
      `"${name}" is an administrator of several organisations:
${listed(proved).join("\n")}
Name one:
  npm run operator -- ${name} --organisation <name>`,
    );
  return chosen;
}

async function makeOperator(db: Db, { account: chosen, client: { id, name } }: NamedAccount) {
  // The three changes hold together or not at all. While founding, db is already a transaction,
  // and drizzle nests this one as a savepoint.
  await db.transaction(async (tx) => {
    await tx.update(account).set({ isOperator: true }).where(eq(account.id, chosen.id));
    await restorePages(tx, chosen.id);
    await release(tx, id);
  });
  return `${chosen.userName} (${chosen.loginName}) of ${name} is now an operator.`;
}

async function releaseNamed(db: Db, typed: string) {
  const [found] = await db
    .select({ id: client.id, name: client.name })
    .from(client)
    .where(isClientNamed(typed));
  if (!found) throw new Refusal(404, `There is no organisation "${typed}".`);
  await db.transaction((tx) => release(tx, found.id));
  return `${found.name} is released: it may write to everybody, and what waited goes out now.`;
}

/** The command `npm run operator`, the only way to make an operator. Returns what it prints. */
export async function operatorCommand(db: Db, config: Config, args: string[]): Promise<string> {
  const { positionals, values } = parse(args);
  // The first matching task wins and the other arguments are ignored: --unsent together with
  // --release only lists messages.
  if (values.unsent) return listGivenUp(db);
  if (values["send-again"]) return sendAgain(db);
  if (values.release) return releaseNamed(db, values.release);
  // The map needs both options. With only one of them the call falls through to the checks below
  // and ends in the usage text.
  if (values.project && values.map)
    return chooseMap(db, { clientCode: values.client, projectCode: values.project }, values.map);
  const [loginName] = positionals;
  if (!loginName || positionals.length > 1) throw usage();
  // parseArgs sets only the options that were given, so anything left in others belongs to a task
  // that was not completely specified.
  const { organisation, "first-name": firstName, "last-name": lastName, ...others } = values;
  if (Object.keys(others).length > 0) throw usage();
  // With neither first nor last name this is a promotion, where the organisation is optional and
  // merely narrows the search. A single one of the two names goes on to the next line and is
  // refused.
  if (!firstName && !lastName) return makeOperator(db, await administratorNamed(db, loginName, organisation));
  if (!organisation || !firstName || !lastName) throw usage();
  const name = companyNameOf(organisation);
  const founder = await applicantOf(db, { emailId: loginName, firstName, lastName });
  // With an identity server there is no password to make. Otherwise it is prepared before the
  // transaction opens and stored once the account has an id.
  const made = config.identityUrl ? undefined : await makeExpiredPassword(config);
  // Founding, promotion and password share one transaction, so a failure in any of them leaves no
  // organisation that nobody can administer.
  return db.transaction(async (tx) => {
    const timeZone = localTimeZone();
    const place = { name, regType: "E", timeZone, isReleased: true };
    const { accountId } = await foundOrganisation(tx, place, founder);
    // The new rows are not committed yet, so they must be read through tx. The id picks out the
    // new account even where the address has others, which is what single relies on.
    const found = await accountsNamed(tx, founder.emailId, eq(account.id, accountId));
    const operator = await makeOperator(tx, single(found));
    const done = `${name} was founded. ${operator}
Its time zone is ${timeZone}. To change it, choose "Configure", "Clients and Projects".`;
    if (!made) return `${done}\nSign in at your identity server, which must have verified this address.`;
    await made.store(tx, accountId);
    // The password stays alone on the last line; the test of this command reads it from there.
    return `${done}\nSign in with this password; you will then choose your own:\n${made.password}`;
  });
}
