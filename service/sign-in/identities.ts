import { and, eq, isNull, or, sql } from "drizzle-orm";
import { startsAnew } from "../../contract/code-step";
import { isAddress, plainAddress } from "../../contract/contact-rules";
import type { Db } from "../core/database";
import { Refusal } from "../core/refusal";
import { isSameName } from "../core/text";
import { arrive } from "../identity/arrivals";
import { accountsNamed, hasProved, isOnRecord, isTaken, type NamedAccount } from "../identity/named-accounts";
import { lockRights } from "../people/shared";
import { client } from "../tables/clients";
import { externalIdentity } from "../tables/identity";
import { account } from "../tables/people";
import { type Member, memberBy } from "./queries";

/** Remembers who has come by an identity. An account has one of each kind: its address may pass to somebody else. */
async function remember(tx: Db, subject: string, accountId: number) {
  const kind = subject.slice(0, subject.indexOf(":") + 1);
  const isOfKind = sql`${externalIdentity.accountId} = ${accountId} and starts_with(${externalIdentity.subject}, ${kind})`;
  await tx.delete(externalIdentity).where(isOfKind);
  await tx
    .insert(externalIdentity)
    .values({ subject, accountId })
    .onConflictDoUpdate({ target: externalIdentity.subject, set: { accountId } });
}

/** An employee may have joined another organisation as a stakeholder. */
const isEmployed = ({ account, client }: NamedAccount) => client.isReleased && !account.isStakeholder;

/** Notes that the address on record is hers: she keeps her reports when she comes in another way. */
async function noteAddress(db: Db, { id, emailId, provedEmail }: Member["account"], names: string[]) {
  const isProved = emailId && names.some((name) => isSameName(name, emailId));
  if (!isProved || isSameName(provedEmail ?? "", emailId)) return;
  await db.update(account).set({ provedEmail: emailId }).where(eq(account.id, id));
}

/** Who has come by an identity before. The HR portal's may be an address, and pass on to somebody else. */
async function knownMember(db: Db, subject: string): Promise<Member | undefined> {
  const [known] = await db.select().from(externalIdentity).where(eq(externalIdentity.subject, subject));
  const member = known && (await memberBy(db, known.accountId));
  if (!member?.account.active || !member.client.active) return undefined;
  const name = subject.slice(subject.indexOf(":") + 1);
  const { id, emailId, provedEmail } = member.account;
  // Since the entry has quite another name, a successor may have the address.
  if (provedEmail === null && isSameName(name, emailId ?? "")) return undefined;
  return (await isTaken(db, name, member.client.id, id)) ? undefined : member;
}

/**
 * Typed, "ｋｉｍ@lind.org" and one with an invisible sign mean Kim. At an identity server each is another name, which somebody
 * else may have taken there.
 */
const isLookalike = (name: string) => isAddress(name) && plainAddress(name) !== name.trim();

interface Conditions {
  mayOpen?(member: Member): boolean;
  /** Whether the earlier reports may stay behind, where somebody else has put in the name. Otherwise that is refused. */
  mayStartAnew?: boolean;
}

/**
 * Whom another identity server or the HR portal has signed in: who has come by this identity before, else who has proved
 * one of the names for which it vouches, or is on record with it in an organisation that the operator knows.
 */
export async function memberOfIdentity(
  db: Db,
  subject: string,
  vouchedFor: string[],
  { mayOpen = () => true, mayStartAnew = true }: Conditions = {},
): Promise<Member | undefined> {
  const names = vouchedFor.filter((name) => !isLookalike(name));
  const known = await knownMember(db, subject);
  if (known && mayOpen(known)) {
    await noteAddress(db, known.account, names);
    return known;
  }
  const isKnown = eq(client.isReleased, true);
  for (const name of names) {
    // Members pick plain login names themselves, so one that is in use may be a namesake's.
    const counts = name.includes("@")
      ? or(hasProved(name), and(isKnown, isOnRecord(name)))
      : and(isKnown, isNull(account.firstSignInAt), isNull(account.provedEmail));
    const found = await accountsNamed(db, name, counts);
    const open = found.filter(({ account, client }) => account.active && client.active);
    const named = open.find(isEmployed) ?? open[0] ?? found[0];
    const candidate = named && (await memberBy(db, named.account.id));
    if (!candidate || !mayOpen(candidate)) continue;
    if (!open.includes(named)) return candidate;
    return db.transaction(async (tx) => {
      await lockRights(tx, candidate.client.id);
      const id = await arrive(tx, candidate.account.id, name);
      // Thrown, it also takes the new account back.
      if (id !== candidate.account.id && !mayStartAnew)
        throw new Refusal(startsAnew, "Your earlier reports open by your password alone.");
      await remember(tx, subject, id);
      return memberBy(tx, id);
    });
  }
}
